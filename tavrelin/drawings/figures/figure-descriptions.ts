/** The brief and the detailed descriptions of all figures. They sleep in one hidden editor until a screen shows them. */
import type { EditorConfig } from 'ckeditor5';
import type { EditorsManager } from '../../document-services/base/editors-manager.ts';
import type { SleepingTexts } from '../../document-services/base/sleeping-texts.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { InsertionsConfig } from '../../editor/editor-config.ts';
import { editorFeatureConfigs } from '../../editor/feature-sets.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { DrawingsService } from './drawings-service.ts';
import { partWordingOnPaste } from './part-wordings.ts';
import type { PartsService } from './parts-service.ts';

type Drawings = Pick<DrawingsService, 'setDirty' | 'figures' | 'labelsManager' | 'taggablesForFigureDescriptions'>;

export class FigureDescriptions {
  private readonly drawings: Drawings;
  private readonly parts: Pick<PartsService, 'seriesList'>;
  private texts!: SleepingTexts;

  constructor(drawings: Drawings, parts: FigureDescriptions['parts']) {
    [this.drawings, this.parts] = [drawings, parts];
  }

  async initialize(editorsManager: Pick<EditorsManager, 'createSleepingTexts'>): Promise<void> {
    const config: EditorConfig = {
      insertions: figureDescriptionInsertions(this.parts, this.drawings),
      tagging: {
        getTaggables: () => this.drawings.taggablesForFigureDescriptions,
        renderingConversionOnPaste: partWordingOnPaste.descriptions,
      },
    };
    this.texts = await editorsManager.createSleepingTexts(editorFeatureConfigs.detailedDescription, config, true);
  }

  /** By the path of its file. One that was converted when it was read is written with the next write. */
  create(path: string, html = '', isConverted = false): DescriptionContainer {
    const description = new DescriptionContainer(this.drawings, this.texts.create(path, html));
    description.isDirty = isConverted;
    return description;
  }

  /** Hundreds at once. */
  fillTogether(run: () => void): void {
    this.texts.fillTogether(run);
  }
}

export class DescriptionContainer {
  /** Its file is written with the next write. */
  isDirty = false;
  /** Where it is shown and edited. */
  readonly text: SleepingText;

  constructor(drawings: Pick<DrawingsService, 'setDirty'>, text: SleepingText) {
    this.text = text;
    text.on('change', ({ noDirty, dataMigration }) => {
      if (noDirty) return;
      this.isDirty = true;
      if (!dataMigration) drawings.setDirty();
    });
  }

  /** Ask each time: it is another one when the text wakes or falls asleep. */
  get domContainer(): RichText {
    return this.text.content;
  }
  /** Wait for `text.wake()` to have one. */
  get editor(): RichTextEditor | undefined {
    return this.text.editor;
  }

  get html(): string {
    return this.domContainer.html;
  }
  set html(html: string) {
    this.domContainer.html = html;
  }

  withoutDirty<Result>(action: () => Result): Result {
    return this.domContainer.withChangeFlags({ noDirty: true }, action);
  }

  destroy(): Promise<void> {
    return this.text.destroy();
  }
}

/** Labels and parts that can be inserted into a description. A new part goes into the series of the described figure. */
export function figureDescriptionInsertions(
  parts: Pick<PartsService, 'seriesList'>,
  drawings: Pick<DrawingsService, 'figures' | 'labelsManager'>,
): InsertionsConfig {
  return {
    ...drawings.labelsManager.insertions,
    parts: true,
    createPart: (seriesIndex) => {
      const series = parts.seriesList[seriesIndex];
      const last = series?.parts.at(-1);
      const part = series?.createPart();
      if (part && last) part.increment = last.increment;
      return part;
    },
    getCreatePartSeriesIndex: (path) => {
      const figure = drawings.figures.find((figure) => figure.briefDescriptionPath === path || figure.detailedDescriptionPath === path);
      const index = parts.seriesList.findIndex(({ id }) => id === figure?.partSeries?.id);
      return index < 0 ? undefined : index;
    },
  };
}
