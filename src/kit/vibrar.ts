/** A short buzz that says "done" to someone who looks at the shelf; nothing where the device has none. */
export const vibrar = (ms = 40) => {
  if ('vibrate' in navigator) navigator.vibrate(ms);
};
