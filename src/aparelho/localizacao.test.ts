/*
 * Checks the directions link at its limits: longitude 180 passes, while 90.0001, -180.1 and NaN
 * each give null.
 */
import { expect, test } from 'vitest';
import { urlRotaCasa } from './localizacao';

test('directions lead to any point on earth, and to no other', () => {
  expect(urlRotaCasa(-3.1, 180)).toBe(
    'https://www.google.com/maps/dir/?api=1&destination=-3.1%2C180&dir_action=navigate',
  );
  expect([urlRotaCasa(90.0001, 0), urlRotaCasa(0, -180.1), urlRotaCasa(Number.NaN, 0)]).toEqual([null, null, null]);
});
