export type Pincel = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;
