const TINTA = '#0c3b37';

const superficie = (raiz: ParentNode) => raiz.querySelector<HTMLCanvasElement>('[data-assinatura]');

const pincelDe = (tela: HTMLCanvasElement) => {
  const pincel = tela.getContext('2d');
  if (pincel) Object.assign(pincel, { lineWidth: 3, lineCap: 'round', lineJoin: 'round', strokeStyle: TINTA });
  return pincel;
};

const repor = (tela: HTMLCanvasElement, assinatura: string) => {
  const imagem = new Image();
  imagem.onload = () => pincelDe(tela)?.drawImage(imagem, 0, 0);
  imagem.src = assinatura;
};

/**
 * Lets the customer sign on the canvas of the open form, and puts back what was signed before. Redraws leave a canvas
 * as it is, so this is done once for each. `assinou` gets the whole signature after each stroke, as a PNG.
 */
export const criarAssinatura = (raiz: ParentNode, assinou: (png: string) => void) => {
  let ligada: HTMLCanvasElement | null = null;

  const ligar = (tela: HTMLCanvasElement) => {
    const pincel = pincelDe(tela);
    let riscou = false;

    const ponto = (e: PointerEvent): [number, number] => {
      const { left, top, width, height } = tela.getBoundingClientRect();
      return [((e.clientX - left) * tela.width) / width, ((e.clientY - top) * tela.height) / height];
    };
    tela.addEventListener('pointerdown', e => {
      tela.setPointerCapture(e.pointerId);
      riscou = false;
      pincel?.beginPath();
      pincel?.moveTo(...ponto(e));
    });
    tela.addEventListener('pointermove', e => {
      if (!tela.hasPointerCapture(e.pointerId)) return;
      riscou = true;
      pincel?.lineTo(...ponto(e));
      pincel?.stroke();
    });
    // This event ends every stroke, also one that the phone itself interrupts.
    tela.addEventListener('lostpointercapture', () => riscou && assinou(tela.toDataURL('image/png')));
  };

  return {
    montar(assinatura: string | null) {
      const tela = superficie(raiz);
      if (!tela || tela === ligada) return;
      ligada = tela;
      ligar(tela);
      if (assinatura) repor(tela, assinatura);
    },
    limpar() {
      const tela = superficie(raiz);
      tela?.getContext('2d')?.clearRect(0, 0, tela.width, tela.height);
    },
  };
};
