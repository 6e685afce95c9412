/*
 * Checks how a device is told apart by its user agent, platform, touch points and media queries.
 * The rows start from one Windows desktop description and change what matters for the case, and
 * both functions judge the same row.
 */
import { expect, test } from 'vitest';
import { ehComputador, ehIphone } from './aparelho';

const DE_MESA = {
  userAgent: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/126.0',
  platform: 'Win32',
  noApk: false,
};
const MAC = { ...DE_MESA, platform: 'MacIntel' };
const comMouse = () => true;

// After the description and the media query come the answers expected of `ehIphone` and
// `ehComputador`. The phone's "android" is in lower case, so the match must ignore case.
test.each([
  ['a desktop', DE_MESA, comMouse, false, true],
  ['a touch screen alone', DE_MESA, () => false, false, false],
  ['a second pointer with precision', DE_MESA, (q: string) => q === '(any-pointer: fine)', false, true],
  ['a browser without media queries', DE_MESA, () => JSON.parse(''), false, false],
  ['the package', { ...DE_MESA, noApk: true }, comMouse, false, false],
  ['a phone with a mouse', { ...DE_MESA, userAgent: 'Mozilla/5.0 (Linux; android 14)' }, comMouse, false, false],
  ['a Mac', { ...MAC, maxTouchPoints: 0 }, comMouse, false, true],
  ['an iPad that calls itself a Mac', { ...MAC, maxTouchPoints: 5 }, comMouse, true, false],
  ['an iPhone', { ...DE_MESA, userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5)' }, comMouse, true, false],
])('%s', (_, aparelho, midia, iphone, computador) => {
  expect(ehIphone(aparelho)).toBe(iphone);
  expect(ehComputador({ ...aparelho, midia })).toBe(computador);
});
