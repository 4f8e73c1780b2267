// Every colour of a skin, by its name in Skin.xml. SkinSelector has an accessor "get" + name for each; where the accessor is
// called otherwise, it stands beside the name.
#pragma once

// Holds the list of colours once and lets its user decide what becomes of it. SKIN_COLOURS takes
// the names of two macros and applies the first to entries with a name alone, the second to those
// with a name and an accessor. The entries have no commas between them, so the macros must supply
// any separator. SkinColour below is made in this way, and the order here gives its numbers. A new
// colour needs one entry, with a backslash at the end of each line but the last; a name that is
// there twice stops the enum from compiling.
#define SKIN_COLOURS(COLOUR, CALLED) \
    COLOUR (ThumbnailImageBgColour) \
    CALLED (Quillora_PreviewImage_BgColour, getquilloraPreviewImageBgColour) \
    CALLED (Quillora_DottedLineTextColour, getquilloraDottedLineTextColour) \
    CALLED (Quillora_LayerEffectBgColour, getquilloraLayerEffectBgColour) \
    CALLED (Quillora_TextColour, getquilloraTextColour) \
    COLOUR (BackgroundColour) \
    COLOUR (PopUpMenuBackgroundColour) \
    COLOUR (PopUpMenuTextColour) \
    COLOUR (PopUpMenuBackgroundHighlightColour) \
    COLOUR (PopUpMenuHighlightTextColour) \
    COLOUR (PopUpMenuBorderColour) \
    COLOUR (BrowserBackgroundHighlightColour) \
    COLOUR (BrowserNormalTextColour) \
    COLOUR (BrowserSelectedTextColour) \
    COLOUR (PlayerBackgroundColour) \
    COLOUR (PlayerBoundaryColour) \
    COLOUR (PlayerTextColour) \
    COLOUR (PlayerPlayingTimeColour) \
    COLOUR (ScrollBarBackgroundColour) \
    COLOUR (ScrollBarBoundaryColour) \
    COLOUR (StatusBarBackgroundColour) \
    COLOUR (StatusBarTextColour) \
    COLOUR (ProductBackgroundTextColour) \
    COLOUR (ProductNormalTextColour) \
    COLOUR (ProductSelectedTextColour) \
    COLOUR (BatchListNormalTextColour) \
    COLOUR (BatchListSelectedTextColour) \
    COLOUR (BrowserBackgroundColour) \
    COLOUR (ToolTipBackgroundColour) \
    COLOUR (ToolTipTextColour) \
    COLOUR (ComboboxOutlineColour) \
    COLOUR (ComboboxBackgroundColour) \
    COLOUR (ComboboxTextColour) \
    COLOUR (ComboboxPopupBackgroundColour) \
    COLOUR (ComboboxPopupTextColour) \
    COLOUR (ComboboxPopupHighlightBackgroundColour) \
    COLOUR (ComboboxPopupHighlightTextColour) \
    COLOUR (DialogboxBackgroundColour) \
    COLOUR (DialogboxTextColour) \
    COLOUR (InfoDialogLabelColour) \
    COLOUR (InfoDialogValueColour) \
    COLOUR (PanelBorderColour) \
    COLOUR (SearchTextColour) \
    COLOUR (SearchBackgroundColour) \
    COLOUR (SearchBorderColour) \
    CALLED (SearchHighLightColour, getSearchHighlightColour) \
    COLOUR (LabelTextColour) \
    COLOUR (LabelBackgroundColour) \
    COLOUR (LabelBorderColour) \
    CALLED (LabelHighLightColour, getLabelHighlightColour) \
    CALLED (LabelHighLightTextColour, getLabelHighlightTextColour) \
    COLOUR (CaretColour) \
    COLOUR (LinesDrawnColour) \
    COLOUR (BrowserHeadingNormalTextColour) \
    COLOUR (BrowserHeadingSelectedTextColour) \
    COLOUR (ProductPanelBackgroundColour) \
    COLOUR (BrowserPanelBackgroundColour) \
    COLOUR (BatchPanelBackgroundColour) \
    COLOUR (PreviewPanelBackgroundColour) \
    COLOUR (SettingsPanelBackgroundColour) \
    CALLED (LHMButtonsOnColour, getLhmButtonsOnColour) \
    CALLED (LHMButtonsOffColour, getLhmButtonsOffColour) \
    CALLED (LHMPositionBarColour, getLhmPositionBarColour) \
    CALLED (ComboboxBorderColour, getComboBoxBorderColour) \
    COLOUR (BrowserBarLinesColour) \
    COLOUR (PrefGenBackgroundColour) \
    COLOUR (PrefTabComOuterLineColour) \
    COLOUR (PrefTabComInnerLineColour) \
    COLOUR (PrefGenSelectAreaColour) \
    COLOUR (CatalogMgrOuterLineColour) \
    COLOUR (CatalogMgrInnerLineColour) \
    COLOUR (CatalogListBoxRowColour) \
    COLOUR (AttributeBackgroundColour) \
    COLOUR (BatchItemBorderNormalColour) \
    COLOUR (BatchItemBorderSelectedColour) \
    COLOUR (VideoPlayerInnerComBorderColour) \
    COLOUR (VideoPlayerInnerComBackgroundColour) \
    COLOUR (KeyboardFocusRingColour) \
    CALLED (ColorBoxTopOutlineBorder, getColourBoxTopOutlineBorderColour) \
    CALLED (ColorBoxBottomOutlineBorder, getColourBoxBottomOutlineBorderColour) \
    COLOUR (OutlineBorderColour) \
    COLOUR (MainWindowTitleTextColour) \
    COLOUR (MainWindowTitleTextBgColour) \
    COLOUR (DialogWindowTitleTextColour) \
    COLOUR (DialogWindowTitleTextBgColour) \
    COLOUR (BrowserThumbnailPreviewSelectedColour) \
    CALLED (HighlightEffectLineColour, getHighLightEffectLineColour) \
    COLOUR (EffectsMainHeadingBgColour) \
    COLOUR (EffectsSubHeadingBgColour) \
    COLOUR (EffectsSelectionTextColour) \
    COLOUR (EffectsSelectionTextBgColour) \
    COLOUR (SettingsHeadingNormalTextColour) \
    COLOUR (SettingsHeadingSelectedTextColour) \
    COLOUR (SettingsHeadingNormalTextBgColour) \
    COLOUR (SettingsHeadingSelectedTextBgColour) \
    COLOUR (PrefContentBgColour) \
    COLOUR (PrefContentOuterLineColour) \
    COLOUR (PrefContentInnerLineColour) \
    COLOUR (SkinSelectorRightBoxColour) \
    COLOUR (RotarySliderArrowNormalColour) \
    COLOUR (RotarySliderArrowSelectedColour) \
    COLOUR (ProgressBarBgColour) \
    COLOUR (LayerhumButtonOnBgColour) \
    COLOUR (LayerhumButtonOffBgColour) \
    COLOUR (LayerhumButtonOnColour) \
    COLOUR (LayerhumButtonOffColour) \
    COLOUR (BrowserThumbnailPreviewNormalColour) \
    COLOUR (EffectsSubHeadingTextColour) \
    COLOUR (VideoPlayerOutBorderColour) \
    COLOUR (VideoPlayerInBorderColour) \
    COLOUR (TreeItemDragOverColour) \
    COLOUR (CellLabelNormalTextColour) \
    COLOUR (CellLabelHighlightTextColour) \
    COLOUR (CellLabelBackgroundColour) \
    COLOUR (CellLabelHighlightColour) \
    COLOUR (CellLabelBorderColour) \
    COLOUR (NoOfDragItemsColour) \
    COLOUR (ProductNormalTextBgColour) \
    COLOUR (ProductSelectedTextBgColour) \
    COLOUR (BrowserThumbnailTextNormalColour) \
    COLOUR (ProductManagerHeadingTextColour) \
    COLOUR (SettingsHeaderTextColour) \
    COLOUR (ProductCategoryNormalTextColour) \
    COLOUR (ProductCategorySelectedTextColour) \
    COLOUR (PrefMyListsNormalTextColour) \
    COLOUR (PrefMyListsSelectedTextColour) \
    COLOUR (PrefMyListsSelectedBgColour) \
    COLOUR (KorvaneHeadingTextColour) \
    COLOUR (KorvaneHeadingTextBgColour) \
    COLOUR (ResetBtnNormalTextColour) \
    COLOUR (ResetBtnNormalTextBgColour) \
    COLOUR (ResetBtnOverTextColour) \
    COLOUR (ResetBtnOverTextBgColour) \
    COLOUR (SearchBtnNormalTextColour) \
    COLOUR (SearchBtnNormalTextBgColour) \
    COLOUR (SearchBtnOverTextColour) \
    COLOUR (SearchBtnOverTextBgColour) \
    COLOUR (Remixer_ToolbarBg) \
    COLOUR (UpdateScrollOutLine) \
    COLOUR (SlidewispsSummaryHeadingBgColour) \
    COLOUR (SlidewispsSummaryHeadingTextColour) \
    COLOUR (HelpTextColour) \
    COLOUR (WebPreviewBgColour) \
    COLOUR (TzDBackButtonColor) \
    COLOUR (VastshelfTextColor) \
    COLOUR (TabButtonBackgroundColour) \
    COLOUR (TabButtonLineColour)

// The values run from 0 without gaps, in the order of the list: ThumbnailImageBgColour is 0,
// BackgroundColour is 5. An entry put in before them moves all later ones up by one, so a number
// is good only within one build and mustn't be stored; the name is what lasts. count is no colour.
// Standing last, it equals how many there are, and it has to stay there to do so. As this is an
// enum class, using a value as an index or count as a size takes a cast.
enum class SkinColour
{
// Both macros keep the name and add a comma; the second exists because CALLED entries bring two
// arguments, and it drops the accessor. So COLOUR (BackgroundColour) becomes "BackgroundColour,"
// and the entry for SearchHighLightColour becomes "SearchHighLightColour,". The comma after the
// last entry, TabButtonLineColour, is what parts it from count. Both are undefined right after
// use, so that a file which includes this one can define the same names with another meaning.
// SKIN_COLOURS itself stays defined for such files.
#define SKIN_COLOUR(name) name,
#define SKIN_COLOUR_CALLED(name, accessor) name,
    SKIN_COLOURS (SKIN_COLOUR, SKIN_COLOUR_CALLED)
#undef SKIN_COLOUR
#undef SKIN_COLOUR_CALLED
    count
};
