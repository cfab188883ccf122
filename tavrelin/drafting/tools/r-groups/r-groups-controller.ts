/** Adds, renames, merges and deletes the R-groups of the page with their descriptions, and takes over those of other documents. */
import Controller, { inject as controller } from '@ember/controller';
import { getOwner } from '@ember/owner';
import { service } from '@ember/service';
import { trustHTML } from '@ember/template';
import { cached, tracked } from '@glimmer/tracking';
import { timeout } from 'ember-concurrency';
import type { OpenWindowOptions } from '../../../../shell/ipc/document-windows.ts';
import { Modals } from '../../../../tolvenic/modals.ts';
import { isEmptyHtml } from '../../../common/text/html-text.ts';
import type { AppMenu } from '../../../common/menus/menu-item.ts';
import type { SystemMessages } from '../../../common/status-message.ts';
import { stripHtmlExceptSubSup } from '../../../common/text/strip-html.ts';
import { ensureRGroup } from '../../../document-services/references/ensure-reference.ts';
import type { RGroup, RGroupDescription } from '../../../document-services/references/r-group.ts';
import type { InsertDialogs } from '../../../editor/actions/insert-actions.ts';
import type { EditorService } from '../../../editor/editor-service.ts';
import type { InventionController } from '../../invention-controller.ts';
import { deleteRGroup } from '../../terms/delete-references.ts';
import { focusField } from '../reference-text/focus-field.ts';
import { DescriptionSelection } from './description-selection.ts';
import { RGroupsActionManager } from './r-groups-action-manager.ts';

/** As it is dragged. */
interface ClipboardData {
  readonly id: string;
  readonly name: string;
  /** HTML. */
  readonly descriptions: readonly string[];
}

interface RGroupsDialogs {
  addRGroup: undefined;
  deleteAllRGroups: undefined;
  deleteSelectedDescriptions: { readonly selectedDescriptionIds: readonly string[] };
  mergeRGroups: { readonly source: RGroup; readonly target: RGroup; readonly isEdit?: boolean };
  editRGroup: RGroup;
}

export class RGroupsController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
  @service('system-message') declare readonly messageService: SystemMessages;
  @service('editor') declare readonly editorService: EditorService;

  readonly modals = new Modals<RGroupsDialogs>();
  readonly selection = new DescriptionSelection(() => this.flatDescriptions);
  @tracked actionManager: RGroupsActionManager | undefined;
  private scrollToRGroup: ((id: string) => Promise<void>) | undefined;

  get services() {
    return this.inventionController.services;
  }
  get rGroupsService() {
    return this.services.rGroups;
  }
  get rGroups(): readonly RGroup[] {
    return this.rGroupsService.sortedRGroups;
  }
  get flatDescriptions(): readonly RGroupDescription[] {
    return this.rGroups.flatMap(({ descriptions }) => descriptions);
  }
  /** One object: another would make new editors. */
  @cached
  get editorConfig() {
    return this.services.editorConfig;
  }

  openWindow = (options: OpenWindowOptions): Promise<unknown> => this.inventionController.openWindow.perform(options);

  createActionManager = (init: InsertDialogs): RGroupsActionManager => {
    const manager = new RGroupsActionManager(getOwner(this)!, {
      ...init,
      services: this.services,
      openModal: this.modals.open as never,
      getSelectedDescriptionIds: () => [...this.selection.ids],
      selectAllRGroupDescriptions: () => this.selection.selectAll(),
    });
    queueMicrotask(() => (this.actionManager = manager)); // the page that draws its menu is being drawn
    return manager;
  };
  appMenuFactory = (): AppMenu => ({
    appMenu: this.actionManager?.appMenu ?? [],
    overrides: this.actionManager?.appMenuOverrides ?? [],
  });

  onScrollToRGroup = (scrollToRGroup: (id: string) => Promise<void>): void => void (this.scrollToRGroup = scrollToRGroup);
  focusDescription = focusField;

  addRGroup = async (name: string): Promise<void> => {
    this.modals.close();
    const { id } = ensureRGroup(name, this.rGroupsService);
    await timeout(1); // so that it is in the list
    await this.scrollToRGroup?.(id);
  };
  deleteRGroup = (group: RGroup): void => {
    this.editorService.flushChanges(); // its descriptions may be half typed
    deleteRGroup(group, this.messageService);
  };
  clearRGroups = (): void => this.rGroupsService.deleteObjects(this.rGroupsService.rGroups);
  deleteAllRGroups = this.clearRGroups;

  // Descriptions

  onDescriptionEditorClick = (description: RGroupDescription, event: MouseEvent): void => this.selection.click(description, event);
  isDescriptionSelected = (description: RGroupDescription): boolean => this.selection.has(description);
  possiblyClearDescriptions = (event: MouseEvent): void => this.selection.possiblyClear(event);

  addDescription = (group: RGroup): void => void group.addDescription();
  deleteDescription = (description: RGroupDescription): void => {
    this.editorService.flushChanges(); // it may be half typed
    const { group, html, flags } = description;
    const before = group.descriptions[group.descriptions.indexOf(description) - 1];
    description.delete();
    if (isEmptyHtml(html)) return;
    const fn = () => {
      if (!this.rGroups.includes(group)) return;
      const added = group.addDescription(html, flags.keys);
      if (!before || group.descriptions.includes(before)) group.reorderDescription(added, before);
    };
    this.messageService.success({ body: 'The description was removed.', action: { text: 'Undo', fn } });
  };
  /** A group that loses all of them goes too. */
  deleteSelectedDescriptions = (ids: readonly string[]): void => {
    for (const group of [...this.rGroups]) {
      const selected = group.descriptions.filter(({ id }) => ids.includes(id));
      if (selected.length === group.descriptions.length) this.rGroupsService.deleteObjects([group]);
      else for (const description of selected) description.delete();
    }
    this.selection.clear();
  };
  /** Who marks text with the mouse does not move the description. */
  onDescriptionDragStart = (_description: RGroupDescription, event: DragEvent): void => {
    if (document.activeElement?.closest('input, [contenteditable="true"]')) event.preventDefault();
  };
  onSortDescription = (description: RGroupDescription, after?: RGroupDescription): void =>
    description.group.reorderDescription(description, after);

  // Other names, other documents

  openEditRGroup = (group: RGroup): void => this.modals.open('editRGroup', group);
  editRGroup = (group: RGroup, name: string): void => {
    this.modals.close();
    const target = this.rGroupsService.getRGroup(name);
    if (target && target !== group) this.modals.open('mergeRGroups', { source: group, target, isEdit: true });
    else group.name = name;
  };
  confirmMergeRGroups = (source: RGroup, target: RGroup): void => this.modals.open('mergeRGroups', { source, target });
  mergeRGroups = (source: RGroup, target: RGroup): void => {
    this.rGroupsService.mergeObjects(source, target);
    void this.onRGroupDataImported(target);
  };
  /** Back to the name, unless the group has gone with the merge. */
  onMergeClosed = (): void => {
    const { source, isEdit } = this.modals.context as RGroupsDialogs['mergeRGroups'];
    if (isEdit && this.rGroups.includes(source)) this.modals.open('editRGroup', source);
    else this.modals.close();
  };

  getClipboardData = ({ id, name, descriptionsHtml }: RGroup): ClipboardData => ({ id, name, descriptions: [...descriptionsHtml] });

  importFromClipboard = async ({ name, descriptions }: ClipboardData): Promise<void> => {
    const known = this.rGroupsService.getRGroup(name);
    const added = descriptions.filter((html) => !known?.getDescriptionByHtml(html));
    const shown = `"${known?.nameRichText ?? stripHtmlExceptSubSup(name)}"`;
    if (known && !added.length) {
      this.messageService.warning(trustHTML(`${shown} already exists in this file with the same descriptions.`));
      return;
    }
    const group = known ?? this.rGroupsService.addRGroup(name);
    const copies = added.map((html) => group.addDescription(html));
    const count = `${added.length} new description${added.length > 1 ? 's' : ''}`;
    const fn = () => {
      if (known) for (const copy of copies) copy.delete();
      else this.rGroupsService.deleteObjects([group]);
    };
    const text = known ? `"${count} added to existing ${shown}.` : `${shown} has been added successfully.`;
    this.messageService.success({ body: trustHTML(text), action: { text: 'UNDO', fn } });
    await this.onRGroupDataImported(group);
  };

  onRGroupDataImported = async (group: RGroup): Promise<void> => {
    group.cleanTags();
    await timeout(1);
    await this.scrollToRGroup?.(group.id);
  };
}
