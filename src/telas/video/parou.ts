/** Why no video comes of it, in words for the person. `semVoz`: without a voice it may. */
export class Parou extends Error {
  constructor(
    readonly texto: string,
    readonly semVoz = false,
  ) {
    super(texto);
    this.name = 'Parou';
  }
}
