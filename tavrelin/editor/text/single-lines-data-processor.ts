/** Data that is text, one line for each paragraph. A line that begins with "!" is selected. */
import { HtmlDataProcessor, type ViewDocument, type ViewDocumentFragment } from 'ckeditor5';

interface LineClasses {
  readonly entryClass: string;
  readonly selectedClass: string;
}

export class SingleLinesDataProcessor extends HtmlDataProcessor {
  private readonly classes: LineClasses;

  constructor(document: ViewDocument, classes: LineClasses) {
    super(document);
    this.classes = classes;
  }

  override toView(data: string): ViewDocumentFragment {
    return super.toView(
      data
        .split(/\r?\n/)
        .map((line) => `<p>${line.replace(/^ | $| (?= )/g, '&nbsp;')}</p>`) // else they would be joined
        .join(''),
    );
  }

  override toData(fragment: ViewDocumentFragment): string {
    const html = super.toData(fragment);
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    if (!body.firstElementChild?.matches(`p, .${CSS.escape(this.classes.entryClass)}`)) return html;
    return Array.from(body.children, (block) => this.toLine(block)).join('\r\n');
  }

  private toLine(block: Element): string {
    if (block.innerHTML === '&nbsp;') return ''; // how the engine writes an empty block
    const span = block.querySelector('span');
    const isSelected = span?.classList.contains(this.classes.selectedClass);
    span?.replaceWith(...(isSelected ? ['!'] : []), ...span.childNodes);
    return block.innerHTML.replaceAll('&nbsp;', ' ');
  }
}
