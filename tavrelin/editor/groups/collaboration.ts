/** Comments and tracked changes. */
import { CommentsEditing } from '../collab/comments-editing.ts';
import { CommentsRepository } from '../collab/comments-repository.ts';
import { TrackChangesEditing } from '../collab/track-changes-editing.ts';
import { Users } from '../collab/users.ts';
import type { PluginGroup } from './plugin-group.ts';

export const collaborationPlugins: PluginGroup = [CommentsEditing, TrackChangesEditing];

/** For the context whose editors share their users and comment threads. */
export const contextCommentsPlugins = [CommentsRepository];
export const contextCollaborationPlugins = [Users];
