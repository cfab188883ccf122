/** Comments and tracked changes. */
import { CommentsClipboard } from '../collab/comments-clipboard.ts';
import { CommentsEditing } from '../collab/comments-editing.ts';
import { CommentsRepository } from '../collab/comments-repository.ts';
import { ExactUndo } from '../undo/exact-undo.ts';
import { FlowingInsertion } from '../collab/flowing-insertion.ts';
import { SuggestionsClipboard } from '../collab/suggestions-clipboard.ts';
import { TagProtection } from '../collab/tag-protection.ts';
import { TrackChangesEditing } from '../collab/track-changes-editing.ts';
import { TrackedTables } from '../collab/tracked-tables.ts';
import { Users } from '../collab/users.ts';
import type { PluginGroup } from './plugin-group.ts';

/** In every editor. */
export const undoPlugins: PluginGroup = [ExactUndo, FlowingInsertion];

export const collaborationPlugins: PluginGroup = [
  CommentsEditing,
  SuggestionsClipboard,
  TrackChangesEditing,
  TrackedTables,
  TagProtection,
  CommentsClipboard,
];

/** For the context whose editors share their users and comment threads. */
export const contextCommentsPlugins = [CommentsRepository];
export const contextCollaborationPlugins = [Users];
