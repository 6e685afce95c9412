/**
 * Synthesizes sine tones as 16-bit samples and puts the 44-byte WAV header before them.
 */
const TAXA = 24_000;

/** A WAV file of plain tones, all of the same length. Every browser plays WAV. */
export const gravarTons = (hertz: readonly number[], segundos: number): Buffer => {
  const porTom = Math.round(TAXA * segundos);
  const amostras = Int16Array.from({ length: hertz.length * porTom }, (_, i) => {
    const s = (i % porTom) / TAXA;
    // Fades each tone in and out over 10 ms (s * 100 reaches 1 at s = 0.01), as a hard edge would
    // click.
    const volume = Math.min(1, s * 100, (segundos - s) * 100);
    return 9000 * volume * Math.sin(2 * Math.PI * (hertz[Math.floor(i / porTom)] ?? 0) * s);
  });
  const cabecalho = Buffer.alloc(44);
  cabecalho.write('RIFF____WAVEfmt ');
  // The size field leaves out its own first 8 bytes: 44 - 8 = 36, plus the samples.
  cabecalho.writeUInt32LE(36 + amostras.byteLength, 4);
  cabecalho.writeUInt32LE(16, 16);
  // Uncompressed, one channel, 16 bits.
  cabecalho.writeUInt16LE(1, 20);
  cabecalho.writeUInt16LE(1, 22);
  cabecalho.writeUInt32LE(TAXA, 24);
  cabecalho.writeUInt32LE(2 * TAXA, 28);
  cabecalho.writeUInt16LE(2, 32);
  cabecalho.writeUInt16LE(16, 34);
  cabecalho.write('data', 36);
  cabecalho.writeUInt32LE(amostras.byteLength, 40);
  return Buffer.concat([cabecalho, Buffer.from(amostras.buffer)]);
};
