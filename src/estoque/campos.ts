/** The count of one product as the person fills it in: closed packages by their factor, and loose units. */
export interface CamposDaContagem {
  porFator: Readonly<Record<string, number>>;
  un: number;
}
