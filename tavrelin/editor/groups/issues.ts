/** Issues of an office action and the art it cites. */
import { ArtCitationsEditing } from '../issues/art-citations-editing.ts';
import { CitedArtStyles } from '../issues/cited-art-styles.ts';
import { IssuesEditing } from '../issues/issues-editing.ts';
import { IssuesUI } from '../issues/issues-ui.ts';
import type { PluginGroup } from './plugin-group.ts';

export const citedArtPlugins: PluginGroup = [CitedArtStyles];
export const issuePlugins: PluginGroup = [ArtCitationsEditing, IssuesEditing, IssuesUI];
