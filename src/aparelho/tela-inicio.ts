/** Whether the app was opened by its own icon, not in a browser's tab. iPhones tell it by `standalone`. */
export const naTelaInicio = () =>
  ('standalone' in navigator && navigator.standalone === true) || matchMedia('(display-mode: standalone)').matches;
