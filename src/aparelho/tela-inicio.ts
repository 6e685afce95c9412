/** Opened from an icon of its own, not inside the browser. An iPhone says it in its own way too. */
export const naTelaInicio = () =>
  ('standalone' in navigator && navigator.standalone === true) || matchMedia('(display-mode: standalone)').matches;
