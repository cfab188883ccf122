/**
 * Lends the document window and its actions what they ask of an open document. Each screen that shows one makes it: of an application,
 * a review or a response.
 */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import { service } from '@ember/service';
import { cached } from '@glimmer/tracking';
import { timeout } from 'ember-concurrency';
import type { EditorPlace } from '../../shell/ipc/events.ts';
import type { Vorlane } from '../../tolvenic/page-services.ts';
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';
import type { SystemMessages } from '../common/status-message.ts';
import type { Claim } from '../document-services/claims/claim.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { ClaimField } from '../document-services/spec/spec-section.ts';
import type { EditorService } from '../editor/editor-service.ts';
import { commentMarkerName } from '../editor/marker-names.ts';
import { insertStructure } from '../editor/media/insert-structure.ts';
import type { Taggable } from '../editor/taggable.ts';
import type { ChatSession } from '../llm/chat-session.ts';
import { openChat } from './chat/open-chat.ts';
import { deleteClaims } from './claims/claim-actions.ts';
import type { Deletion } from './delete-with-undo.ts';
import { DocumentView } from './document-view.ts';
import { NumberedListOptions } from './numbered-list-options.gts';
import { PageBanners } from './page-banners.gts';
import { figureElementId, type ShownClaim, type ShownField } from './shown-document.ts';
import { showEditorPlace } from './show-editor-place.ts';
import { undoAdding } from './undo-adding.ts';

export class DocumentHost {
  @service('editor') declare private readonly editorService: EditorService;
  @service('system-message') declare private readonly messages: SystemMessages;
  @service declare private readonly vorlane: Vorlane;

  readonly services: ServicesManager;
  readonly view = new DocumentView(() => this.services.claims.claims);
  /** Where the organisation has language models. */
  readonly chat: ChatSession | undefined;

  constructor(owner: Owner, services: ServicesManager) {
    setOwner(this, owner);
    this.services = services;
    this.chat = openChat(owner, services);
  }

  /** What actions over the text and its claims ask of every screen. */
  get forActions() {
    return {
      services: this.services,
      zoomManager: this.view.zoom,
      moves: this.view.moves,
      scrollTo: this.scrollTo,
      getSelectedClaimFields: () => this.selectedClaimFields,
      selectClaim: (claim: Claim) => this.view.claimSelection.selectOneItem(claim),
      insertImage: (insert: (file: File) => void) => void this.chooseImage(insert),
      openNumberedListOptions: this.openNumberedListOptions,
      chat: this.chat,
      showPanel: (id: string) => this.view.showPanel(id),
    };
  }

  // Claims

  private get focusedPath(): string | undefined {
    const locator = this.editorService.focusedEditor?.locator;
    return locator && 'path' in locator ? locator.path : undefined;
  }
  /** The caret is there. */
  get isInClaim(): boolean {
    return this.services.claims.claims.some(({ contentFilePath }) => contentFilePath === this.focusedPath);
  }

  /** Those selected in the list or by their numbers, else the one with the caret. */
  get selectedClaimFields(): readonly ClaimField[] {
    const { selectedItems } = this.view.claimSelection;
    const path = this.focusedPath;
    const chosen = new Set(selectedItems.map(({ id }) => id));
    const isChosen = ({ id, contentFilePath }: Claim) => (chosen.size ? chosen.has(id) : contentFilePath === path);
    return this.services.spec.fields.filter((field): field is ClaimField => !!field.claim && isChosen(field.claim));
  }

  readonly deleteClaims = (deleted: readonly ShownClaim[]): Deletion => {
    const { claims } = this.services;
    return deleteClaims(
      claims,
      deleted.map(({ id }) => claims.index.get(id)!),
      this.messages,
    );
  };

  readonly onAddedClaim = (claim: ShownClaim, before: ShownClaim | undefined): void => {
    const { claims } = this.services;
    undoAdding(claims, [claims.index.get(claim.id)!], before && claims.index.get(before.id));
  };

  // Comments, changes and tags

  readonly commentsIn = ({ path, text }: ShownField): number => {
    const threads = this.services.comments.threads.filter(({ locator, isResolved }) => locator.path === path && !isResolved);
    return threads.filter(({ guid }) => text.content.hasMarker(commentMarkerName(guid))).length;
  };

  get hasNotes(): boolean {
    const { comments, suggestions } = this.services;
    const isKept = comments.threads.some(({ isResolved }) => !isResolved) || suggestions.suggestions.length > 0;
    return isKept || this.editorService.annotations.length > 0; // a comment that is being written
  }

  @cached
  get taggables(): readonly Taggable[] {
    return this.services.tagging.tagRenderings.filter(({ name }) => name === 'default');
  }

  // What other windows ask

  /** An element's id or a sheet, with its "#". */
  readonly scrollTo = (target: string): void => {
    const id = target.slice(1);
    const sheet = /^sheet(\d+)$/.exec(id);
    const figure = sheet && this.services.drawings.sheets[Number(sheet[1]) - 1]?.figures[0];
    this.view.place.show((figure && figureElementId(this.services.spec.fields, figure)) ?? id);
  };

  readonly showPlace = (place: EditorPlace): void => void showEditorPlace(this.services, this.editorService, place).catch(captureException);

  /** From the chemistry window. This one has just come to the front: its text has the focus again a moment later. */
  readonly insertStructure = async (SVG: string, CDXML: string, importRGroups: boolean): Promise<void> => {
    await timeout(100);
    const editor = this.editorService.focusedEditor?.editor;
    if (editor) await this.services.inTurn(() => insertStructure(editor, { SVG, CDXML, importRGroups }));
    else this.messages.info('Please select a location in the document to insert the chemical structure image.');
  };

  // Dialogs

  private async chooseImage(insert: (file: File) => void): Promise<void> {
    const file = await shellBridge.openImageFromFilesystem().catch(captureException);
    if (file) await this.services.inTurn(() => insert(file));
  }

  readonly editBanners = (): void => void this.vorlane.render(PageBanners, { spec: this.services.spec });

  readonly openNumberedListOptions = (): void => {
    const { commands } = this.editorService;
    const start = Number(commands.listStart?.value) || 1;
    this.vorlane.render(NumberedListOptions, { start, onStart: (startIndex) => commands.listStart?.execute({ startIndex }) });
  };
}
