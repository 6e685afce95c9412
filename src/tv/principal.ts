import { esc, html } from '../kit/marcacao';

const quadro = document.getElementById('quadro');

/** The frame keeps its measures; it is shown as large as the TV allows. */
const encaixar = () => {
  const k = Math.min(innerWidth / 1920, innerHeight / 1080);
  if (quadro)
    quadro.style.transform = `translate(${(innerWidth - 1920 * k) / 2}px, ${(innerHeight - 1080 * k) / 2}px) scale(${k})`;
};

encaixar();
addEventListener('resize', encaixar);
if (quadro) quadro.innerHTML = html`<h1>Modo TV</h1><p>${esc('W3PZ9H')}</p>`;
