/** A list of unwanted words, one rule per line. What the marks in a rule mean stands in `claim-language/naughty-list-matcher`. */
import { tracked } from '@glimmer/tracking';
import type { ProfanityList as StoredProfanityList } from '../../../shell/ipc/shell-settings.ts';

export class ProfanityList implements StoredProfanityList {
  @tracked name: string;
  @tracked list: string;
  readonly isTracked = true;

  constructor({ name = 'New list', list = '' }: Partial<StoredProfanityList> = {}) {
    this.name = name;
    this.list = list;
  }
}
