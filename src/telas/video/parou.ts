/** Thrown when no video can be made: `texto` tells the person why. `semVoz`: without a voice it may still be made. */
export class Parou extends Error {
  constructor(
    readonly texto: string,
    readonly semVoz = false,
  ) {
    super(texto);
    this.name = 'Parou';
  }
}
