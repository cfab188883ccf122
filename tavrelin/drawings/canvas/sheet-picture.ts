/**
 * Small pictures of sheets that are not on screen. A sheet keeps no paper for them: one is made, painted and thrown away while the
 * window is idle. The picture is a bitmap, so that a hundred thumbnails cost the page no more than a hundred images.
 */
import type { dia } from '@joint/core';
import type { Size } from '../cells/cell-attributes.ts';
import { fontUrls } from './load-fonts.ts';
import { letterPage } from '../cells/letter-page.ts';
import { createPaper, writeSheetNumber } from './sheet-editor.ts';

let fonts: Promise<string> | undefined;

/** A picture sees none of the page's fonts. */
function fontStyles(): Promise<string> {
  return (fonts ??= Promise.all(
    Object.entries(fontUrls).map(async ([family, url]) => {
      const bytes = new Uint8Array(await (await fetch(url)).arrayBuffer());
      const text = Array.from({ length: Math.ceil(bytes.length / 8192) }, (_, index) =>
        String.fromCharCode(...bytes.subarray(index * 8192, (index + 1) * 8192)),
      ).join('');
      return `@font-face{font-family:"${family}";src:url(data:font/ttf;base64,${btoa(text)})}`;
    }),
  ).then((rules) => rules.join('')));
}

/** The whole page, margins included, as wide as the canvas is shown. */
export async function drawSheetPicture(canvas: HTMLCanvasElement, graph: dia.Graph, sheetNumber: string): Promise<void> {
  const styles = await fontStyles();
  const { size, clientSize, margins } = letterPage;
  const url = `data:image/svg+xml,${encodeURIComponent(svgOf(graph, clientSize, sheetNumber, styles))}`;
  const image = Object.assign(new Image(), { src: url });
  await image.decode();
  const scale = (canvas.clientWidth * devicePixelRatio) / size.width;
  Object.assign(canvas, { width: size.width * scale, height: size.height * scale });
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, margins.left * scale, margins.top * scale, clientSize.width * scale, clientSize.height * scale);
}

function svgOf(graph: dia.Graph, size: Size, sheetNumber: string, styles: string): string {
  const paper = createPaper(graph, size, { async: false, frozen: true });
  // in the page, or lines could not tell which outlines are visible
  Object.assign(paper.el.style, { position: 'fixed', left: '200vw', visibility: 'hidden' });
  document.body.append(paper.el);
  paper.unfreeze();
  writeSheetNumber(paper, sheetNumber);
  const svg = paper.svg.cloneNode(true) as SVGSVGElement;
  paper.remove();
  for (const [name, value] of Object.entries(size)) svg.setAttribute(name, String(value));
  const style = document.createElementNS(svg.namespaceURI, 'style');
  style.textContent = styles;
  svg.prepend(style);
  return new XMLSerializer().serializeToString(svg);
}
