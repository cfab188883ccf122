/** The plugins that a feature set asks for beyond the built-in ones, in load order. */
import type { AsyncPasteFeature, EditorFeatures } from './editor-features.ts';
import { partsListPlugins, referenceFieldPlugins } from './groups/auto-sync.ts';
import {
  imagePlugins,
  listPlugins,
  pageColumnPlugins,
  paragraphNumberPlugins,
  paragraphStylePlugins,
  tablePlugins,
} from './groups/blocks.ts';
import { claimPlugins } from './groups/claims.ts';
import { collaborationPlugins } from './groups/collaboration.ts';
import { inlineButtonPlugins, uiHighlightPlugins } from './groups/inline-marks.ts';
import { citedArtPlugins, issuePlugins } from './groups/issues.ts';
import { equationPlugins, uploadPlugins } from './groups/media.ts';
import { asyncPastePlugins, inlinePicturePlugins } from './groups/paste.ts';
import type { PluginGroup } from './groups/plugin-group.ts';
import { autoTextPlugins, insertionPlugins, taggingPlugins, tagProcessingPlugins } from './groups/tagging.ts';
import {
  alignmentPlugins,
  basicStylePlugins,
  highlightPlugins,
  sectionPlugins,
  singleLinesPlugins,
  singleParagraphPlugins,
  syntacticalStylePlugins,
  toolbarlessStylePlugins,
} from './groups/text.ts';

export function pluginsOf(features: EditorFeatures): PluginGroup {
  const when = (feature: unknown, plugins: PluginGroup): PluginGroup => (feature ? plugins : []);
  const { insertions } = features;
  return [
    ...when(features.referenceFields, referenceFieldPlugins),
    ...(features.basicStyles ? basicStylePlugins : when(features.syntacticalStyles, syntacticalStylePlugins)),
    ...when(features.toolbarlessStyles, toolbarlessStylePlugins),
    ...when(features.citedArtTags, citedArtPlugins),
    ...uploadPluginsOf(features),
    ...when(features.images, imagePlugins),
    ...when(features.lists, listPlugins),
    ...when(features.headings, sectionPlugins),
    ...when(features.headings || features.code || features.images, paragraphStylePlugins),
    ...when(features.highlight, highlightPlugins),
    ...when(features.alignment, alignmentPlugins),
    ...when(insertions?.labels || insertions?.parts, insertionPlugins),
    ...when(features.tagging, taggingPlugins),
    ...when(features.paragraphNumbering, paragraphNumberPlugins),
    ...when(features.claims, claimPlugins),
    ...when(features.autoText, autoTextPlugins),
    ...when(features.selectableSingleLines, singleLinesPlugins),
    ...when(features.singleParagraph, singleParagraphPlugins),
    ...when(features.collaboration, collaborationPlugins),
    ...when(features.tables, tablePlugins),
    ...when(features.partsList, partsListPlugins),
    ...when(features.equations, equationPlugins),
    ...when(features.tagProcessing, tagProcessingPlugins),
    ...when(features.issues, issuePlugins),
    ...when(features.pageColumns, pageColumnPlugins),
    ...when(features.inlineButtons, inlineButtonPlugins),
    ...when(features.uiHighlight, uiHighlightPlugins),
  ];
}

function uploadPluginsOf({ images, chemicalData, equations }: EditorFeatures): PluginGroup {
  const uploads = [images, chemicalData, equations].filter((feature): feature is AsyncPasteFeature => typeof feature === 'object');
  if (!uploads.length) return inlinePicturePlugins;
  return [...asyncPastePlugins, ...uploads.flatMap(({ asyncPastePlugin }) => uploadPlugins[asyncPastePlugin])];
}
