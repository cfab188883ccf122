/** Word and strict readers refuse property elements that stand in the wrong order; this puts each in its place. */
const orders: Readonly<Record<string, readonly string[]>> = {
  pPr: (
    'pStyle keepNext keepLines pageBreakBefore framePr widowControl numPr suppressLineNumbers pBdr shd tabs suppressAutoHyphens ' +
    'kinsoku wordWrap overflowPunct topLinePunct autoSpaceDE autoSpaceDN bidi adjustRightInd snapToGrid spacing ind contextualSpacing ' +
    'mirrorIndents suppressOverlap jc textDirection textAlignment textboxTightWrap outlineLvl divId cnfStyle rPr sectPr pPrChange'
  ).split(' '),
  rPr: (
    'ins del moveFrom moveTo rStyle rFonts b bCs i iCs caps smallCaps strike dstrike outline shadow emboss imprint noProof snapToGrid ' +
    'vanish webHidden color spacing w kern position sz szCs highlight u effect bdr shd fitText vertAlign rtl cs em lang eastAsianLayout ' +
    'specVanish oMath rPrChange'
  ).split(' '),
  tblPr: (
    'tblStyle tblpPr tblOverlap bidiVisual tblStyleRowBandSize tblStyleColBandSize tblW jc tblCellSpacing tblInd tblBorders shd tblLayout ' +
    'tblCellMar tblLook tblCaption tblDescription tblPrChange'
  ).split(' '),
  tcPr: (
    'cnfStyle tcW gridSpan hMerge vMerge tcBorders shd noWrap tcMar textDirection tcFitText vAlign hideMark headers cellIns cellDel ' +
    'cellMerge tcPrChange'
  ).split(' '),
  numPr: ['ilvl', 'numId', 'numberingChange', 'ins'],
  lvl: 'start numFmt lvlRestart pStyle isLgl suff lvlText lvlPicBulletId legacy lvlJc pPr rPr'.split(' '),
  style: (
    'name aliases basedOn next link autoRedefine hidden uiPriority semiHidden unhideWhenUsed qFormat locked personal personalCompose ' +
    'personalReply rsid pPr rPr tblPr trPr tcPr tblStylePr'
  ).split(' '),
  settings: (
    'writeProtection view zoom removePersonalInformation removeDateAndTime doNotDisplayPageBoundaries displayBackgroundShape ' +
    'printPostScriptOverText printFractionalCharacterWidth printFormsData embedTrueTypeFonts embedSystemFonts saveSubsetFonts saveFormsData ' +
    'mirrorMargins alignBordersAndEdges bordersDoNotSurroundHeader bordersDoNotSurroundFooter gutterAtTop hideSpellingErrors ' +
    'hideGrammaticalErrors activeWritingStyle proofState formsDesign attachedTemplate linkStyles stylePaneFormatFilter stylePaneSortMethod ' +
    'documentType mailMerge revisionView trackRevisions doNotTrackMoves doNotTrackFormatting documentProtection autoFormatOverride ' +
    'styleLockTheme styleLockQFSet defaultTabStop autoHyphenation consecutiveHyphenLimit hyphenationZone doNotHyphenateCaps showEnvelope ' +
    'summaryLength clickAndTypeStyle defaultTableStyle evenAndOddHeaders bookFoldRevPrinting bookFoldPrinting bookFoldPrintingSheets ' +
    'drawingGridHorizontalSpacing drawingGridVerticalSpacing displayHorizontalDrawingGridEvery displayVerticalDrawingGridEvery ' +
    'doNotUseMarginsForDrawingGridOrigin drawingGridHorizontalOrigin drawingGridVerticalOrigin doNotShadeFormData noPunctuationKerning ' +
    'characterSpacingControl printTwoOnOne strictFirstAndLastChars noLineBreaksAfter noLineBreaksBefore savePreviewPicture ' +
    'doNotValidateAgainstSchema saveInvalidXml ignoreMixedContent alwaysShowPlaceholderText doNotDemarcateInvalidXml saveXmlDataOnly ' +
    'useXSLTWhenSaving saveThroughXslt showXMLTags alwaysMergeEmptyNamespace updateFields hdrShapeDefaults footnotePr endnotePr compat ' +
    'docVars rsids mathPr attachedSchema themeFontLang clrSchemeMapping doNotIncludeSubdocsInStats doNotAutoCompressPictures forceUpgrade ' +
    'captions readModeInkLockDown smartTagType schemaLibrary shapeDefaults doNotEmbedSmartTags decimalSymbol listSeparator ' +
    'conflictMode discardImageEditingData defaultImageDpi chartTrackingRefBased'
  ).split(' '),
};

/** At the end of a parent without an order. */
export function insertInOrder(parent: Element, child: Element): void {
  const order = orders[parent.localName];
  const rank = order?.indexOf(child.localName) ?? -1;
  let before: Element | null = null;
  /** Newer versions of Word add elements of their own at the end. */
  const isBehind = ({ localName, namespaceURI }: Element): boolean =>
    order!.indexOf(localName) > rank || (!order!.includes(localName) && namespaceURI !== parent.namespaceURI);
  if (rank >= 0) for (let last = parent.lastElementChild; last && isBehind(last); last = last.previousElementSibling) before = last;
  parent.insertBefore(child, before);
}

/** The first child that stands before one that must come earlier. */
export function findMisplaced(parent: Element): Element | undefined {
  const order = orders[parent.localName];
  let highest = -1;
  return [...(order ? parent.children : [])].find((child) => {
    const rank = order!.indexOf(child.localName);
    const isMisplaced = rank >= 0 && rank < highest;
    highest = Math.max(highest, rank);
    return isMisplaced;
  });
}
