/** An equation copied from an Office program comes as a picture, with the formula in a comment before it: the formula is taken. */
import type { ModelDocumentFragment, ModelElement, ViewElement } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { ommlToMathML } from '../../docx-library/omml-to-mathml.ts';
import { insertContentKeepingMarkers } from '../insert-content-keeping-markers.ts';
import type { PasteHandler, PasteHandlerConfig, UploadResult } from '../paste-handler.ts';

const EQUATION_FILE_TYPE = 'application/x-qv-oml';

interface EquationUpload extends UploadResult {
  readonly equationFragment?: ModelDocumentFragment;
}

export class EquationPasteHandler implements PasteHandler<EquationUpload> {
  onPastedImage(image: ViewElement, html: string, { imageIdx }: { readonly imageIdx: number }): File | undefined {
    if (!image.getAttribute('v:shapes')?.startsWith('_')) return undefined;
    const shown = html.replaceAll('<!--[if gte vml 1]>', '');
    const images = [...new DOMParser().parseFromString(shown, 'text/html').querySelectorAll('img')].filter((each) => !isDrawnTwice(each));
    const parent = images[imageIdx]?.parentElement;
    if (!parent) {
      captureException('No image found on equation paste processing');
      return undefined;
    }
    const comment = parent.previousSibling?.previousSibling;
    if (!(comment instanceof Comment)) return undefined;
    const [, equation] = /\[if gte msEquation \d+\]>(.*?)<!\[endif\]/s.exec(`${comment.data}<![endif]`) ?? [];
    if (equation) return new File([equation], 'equation.oml', { type: EQUATION_FILE_TYPE });
    captureException('Expected OML comment not found on equation paste processing');
    return undefined;
  }

  canUpload(file: File): boolean {
    return file.type === EQUATION_FILE_TYPE;
  }

  async upload(file: File, { editor }: PasteHandlerConfig): Promise<EquationUpload> {
    const omml = (await file.text()).replace(/[\r\n]+\s*/g, ' ').replace(/<(m:\w+)([^<>]*)\/>/g, '<$1$2></$1>');
    const formulas = [...new DOMParser().parseFromString(omml, 'text/html').querySelectorAll('m\\:omath')];
    const mathml = formulas.flatMap((formula) => ommlToMathML(formula)?.outerHTML ?? []).join('');
    if (!mathml) return { default: '' };
    return { default: '', equationFragment: editor.data.parse(mathml, [editor.model.document.getRoot()!.name]) };
  }

  onUploadComplete(
    { data, imageElement }: { readonly data: EquationUpload; readonly imageElement: ModelElement },
    { editor }: PasteHandlerConfig,
  ): boolean {
    if (!data.equationFragment) return false;
    insertContentKeepingMarkers(editor, data.equationFragment, editor.model.createRangeOn(imageElement));
    return true;
  }
}

/** A drawing stands there a second time, as a picture for programs that cannot draw it. */
function isDrawnTwice({ parentElement }: Element): boolean {
  const shape = [...(parentElement?.children ?? [])].find(({ localName }) => localName === 'v:shape');
  return !!shape?.hasAttribute('o:gfxdata') && shape.previousElementSibling?.localName !== 'v:shapetype';
}
