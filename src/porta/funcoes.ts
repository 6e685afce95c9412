export type ModoDaSangria = 'VALORES' | 'PERCENTUAL' | 'NAO';
/** The person's app profile. A key that is absent is on; an absent map means everything is on. */
export type FuncoesDoApp = { [chave: string]: boolean | ModoDaSangria } & { sangria?: ModoDaSangria };
