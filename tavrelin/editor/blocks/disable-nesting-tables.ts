/** No table inside a table, at any depth. */
import { Plugin } from 'ckeditor5';

export class DisableNestingTables extends Plugin {
  static get pluginName() {
    return 'DisableNestingTables' as const;
  }

  init(): void {
    this.editor.model.schema.addChildCheck((context) => {
      if ([...context.getNames()].includes('table')) return false;
    }, 'table');
  }
}
