/**
 * Draws a demo customer's portrait as an SVG string, with one index choosing from all four
 * palettes, so equal numbers give equal pictures.
 */
const FUNDOS = ['#dcebe3', '#e7e0f0', '#f6e6d3', '#dbe8f3', '#f3dfe0', '#e6ecd6', '#e3e3ea'];
const PELES = ['#8d5a3b', '#c68d62', '#e3b18a', '#6e4630', '#d8a07a', '#a9714b', '#f0c8a6'];
const CABELOS = ['#1f1a17', '#3a2a20', '#5b4032', '#8c8c8c', '#2a211c', '#74543b', '#d2cfcb'];
const ROUPAS = ['#1c7a52', '#1d5fa8'];

/** A drawn person without a face, in the place of a customer's photo. */
export const retratoDemo = (i: number): string => {
  // Portraits repeat after seven: 9 gives 2. A negative index such as -1 stays negative and finds
  // no colour.
  const k = i % 7;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 140"><rect width="120" height="140" fill="${FUNDOS[k]}"/><ellipse cx="60" cy="128" rx="46" ry="34" fill="${ROUPAS[k % 2]}"/><rect x="50" y="80" width="20" height="22" fill="${PELES[k]}"/><ellipse cx="60" cy="58" rx="25" ry="29" fill="${PELES[k]}"/><path d="M33 56C33 34 45 22 60 22s27 12 27 34c-5-10-14-15-27-15s-22 5-27 15z" fill="${CABELOS[k]}"/></svg>`;
};
