/*
 * Maps the settings in memory to elements and attributes of XML, in both directions. The describe
 * functions build trees of PreferenceElement whose values are pointers into the caller's data;
 * write follows a tree to make XML, and read or readByPlace store text through the same pointers.
 * One table thus serves both directions, and a setting added to it is written and can be read. The
 * data must stay where it is for as long as its description is used.
 */
#include <korvane3/preferences/PreferenceElements.h>
#include <markupscan/XmlNames.h>

// Strings pass unchanged, and bools, ints and the two mode enums are written as whole numbers, so
// true becomes 1. Nine significant digits bring a float back exactly; a double is rounded to them.
template <typename Type>
static juce::String toText (const Type& value)
{
    if constexpr (std::is_same_v<Type, juce::String>)
        return value;
    else if constexpr (std::is_floating_point_v<Type>)
        return juce::String::formatted ("%.9g", (double) value);
    else
        return juce::String ((int) value);
}

// The reverse of toText. Text that isn't a number counts as 0, so a bool needs a digit: 1 gives
// true, but the word true gives false. Numbers with a fraction are held between -1e6 and 1e6, so
// 2500000 becomes 1000000, which keeps a later conversion to int within its range. fmax passes
// over a NaN, which therefore ends as -1e6.
template <typename Type>
static void fromText (Type& value, const juce::String& text)
{
    if constexpr (std::is_same_v<Type, juce::String>)
        value = text;
    else if constexpr (std::is_floating_point_v<Type>)
        value = (Type) std::fmin (std::fmax (text.getDoubleValue(), -1e6), 1e6);    // sizes and shares, which become whole numbers
    else
        value = (Type) text.getIntValue();
}

// Adds the element with its attributes, then its children in the order of the table. The parent
// owns what createNewChildElement returns, so nothing is deleted here.
void PreferenceElement::write (juce::XmlElement& parent) const
{
    auto* element = parent.createNewChildElement (name);

    for (const auto& [attribute, value] : attributes)
    {
        // The pointers are followed only now, so the text has the value of the moment of writing,
        // not that of the description.
        const auto text = std::visit ([] (auto* v) { return toText (*v); }, value);

        // An attribute is written even when its value is empty, so that clearing a path also
        // clears it in the file. Empty text is left out, and reading the element without it gives
        // the empty string again.
        if (*attribute != 0)
            element->setAttribute (attribute, text);
        else if (text.isNotEmpty())
            element->addTextElement (text);
    }

    for (const auto& child : children)
        child.write (*element);
}

// Takes the first value of the element for the first pointer, the second for the second, and so
// on, whatever their names are. The order in the description is therefore part of the file format.
void PreferenceElement::readByPlace (const juce::XmlElement& element) const
{
    // The shorter side sets the limit. If an element has two attributes and its description three,
    // i runs over 0 and 1 and the third value stays as it was; surplus attributes of the file are
    // ignored.
    for (int i = 0; i < juce::jmin ((int) attributes.size(), element.getNumAttributes()); ++i)
        std::visit ([&] (auto* v) { fromText (*v, element.getAttributeValue (i)); }, attributes[(size_t) i].value);
}

// Fills the values of this element alone. The children of the description aren't visited, so the
// caller has to pair each of them with its own XML element.
void PreferenceElement::read (const juce::XmlElement& element) const
{
    // Takes in elements such as DesignedBy, whose only attribute is called like the element: the
    // first attribute is read under whatever name it has. An element without attributes leaves the
    // value alone.
    if (attributes.size() == 1 && name == attributes.front().name)
        return readByPlace (element);

    for (const auto& [attribute, value] : attributes)
    {
        // The text has no missing state, unlike an attribute: an element without text sets its
        // value to the empty string. That is how a history that was written empty comes back
        // empty.
        if (*attribute == 0)
        {
            std::visit ([&] (auto* v) { fromText (*v, element.getAllSubText()); }, value);
            continue;
        }

        // Null means that the file lacks the attribute. The value then keeps what it had, normally
        // its default, which lets a file without newer settings still be read.
        if (const auto* text = xml::findAttribute (&element, attribute))
            std::visit ([&] (auto* v) { fromText (*v, *text); }, value);
    }
}

// Takes the data by a reference that isn't const, even for writing, because the same pointers
// serve for reading. The names are the file format: after a change of spelling, such as in
// sourcpath or CTAExternalEdtr, the value in an existing file would no longer be found by that
// name and the setting would fall back to its default.
std::vector<PreferenceElement> describePreferences (PreferenceData& data)
{
    auto& w = data.appWindow;
    auto& g = data.general;
    // The values in carried take the same way as the others, from the file into memory and back
    // out, so a save doesn't drop them.
    auto& carried = data.carried;
    auto& c = data.shownColumns;

    // Made ahead only to keep the big table below readable; it becomes the child of the option
    // element. Its alert sounds appear both as an index and as a file name, and each is kept as a
    // value of its own.
    const PreferenceElement soundAlerts
    {
        "soundAlerts",
        {
            { "alertOnRenderComplete", &g.alertOnRenderComplete },
            { "alertOnInsertDisc", &g.alertOnInsertDisc },
            { "shouldRepeatAlert", &g.shouldRepeatAlert },
            { "currentRCAlertFileIndex", &g.currentRCAlertFileIndex },
            { "currentIDAlertFileIndex", &g.currentIDAlertFileIndex },
            { "currentRCAlertFileName", &g.currentRCAlertFileName },
            { "currentIDAlertFileName", &g.currentIDAlertFileName },
            { "userSelectedRCAlertFile", &g.userSelectedRCAlertFile },
            { "userSelectedIDAlertFile", &g.userSelectedIDAlertFile },
            { "repeatAlertIntervalInSeconds", &g.repeatAlertIntervalInSeconds }
        }
    };

    // These become the children of the dialog element. Entries of g and of carried are mixed
    // within one section, because the section follows the file and not where a value lives in
    // memory.
    const std::vector<PreferenceElement> notices
    {
        { "generaldialog",
            {
                { "notifyonemptysearch", &g.notifyOnEmptySearch },
                { "notifyonshymodeemptyclick", &g.notifyOnShyModeEmptyClick },
                { "notifyonpreviewsnotinstall", &g.notifyOnPreviewsNotInstall },
                { "notifyonremovemyproduct", &g.notifyOnRemoveMyProduct },
                { "notifyonapplymask", &g.notifyOnApplyMask },
                { "notifyonpixelaspectratiochange", &carried.notifyOnPixelAspectRatioChange },
                { "notifyWhenCategorizeOffWillAlsoResetShyMode", &g.notifyWhenCategorizeOffWillAlsoResetShyMode },
                { "notifyoncorruptbatchImage", &g.notifyOnCorruptBatchImage },
                { "promptInsertDiscNotifyForNWX3Item", &g.promptInsertDiscNotifyForNWX3Item },
                { "promptInsertDiscNotifyForNWX2Item", &g.promptInsertDiscNotifyForNWX2Item },
                { "promptInsertDiscNotifyForNWX4Item", &g.promptInsertDiscNotifyForNWX4Item },
                { "notifyWhenNotConnectedToInternet", &g.notifyWhenNotConnectedToInternet }
            } },
        { "batchdialog",
            {
                { "notifyonclearbatchlist", &g.notifyOnClearBatchList },
                { "notifyonremoveediteditem", &g.notifyOnRemoveEditedItem },
                { "notifyonreplaceeditedsettings", &g.notifyOnReplaceEditedSettings },
                { "notifyonunselectsettingsclick", &g.notifyOnUnselectSettingsClick },
                { "notifyonemptysettingsclick", &g.notifyOnEmptySettingsClick },
                { "notifyonemptyrenderselectedclick", &g.notifyOnEmptyRenderSelectedClick },
                { "notifyonemptyrenderallclick", &g.notifyOnEmptyRenderAllClick },
                { "notifytosavebatchonappexit", &g.notifyToSaveBatchOnAppExit },
                { "notifyonrenderitemdropinbatchlist", &g.notifyOnRenderItemDropInBatchList }
            } },
        { "korvanelistdialog",
            {
                { "notifyondeletefolder", &carried.notifyOnDeleteFolder },
                { "notifyondropsameitem", &carried.notifyOnDropSameItem },
                { "notifyondropsamefolder", &carried.notifyOnDropSameFolder },
                { "notifyondropitemtoparentitem", &carried.notifyOnDropItemToParentItem },
                { "notifyonfoldernameexists", &carried.notifyOnFolderNameExists },
                { "notifyondropitemtofolder", &carried.notifyOnDropItemToFolder },
                { "notifyonrendermovienotfound", &carried.notifyOnRenderMovieNotFound },
                { "notifyondeleteitemfromlist", &carried.notifyOnDeleteItemFromList },
                { "notifyWhenRenderingLayeredPhotoshopFiles", &g.notifyWhenRenderingLayeredPhotoshopFiles }
            } }
    };

    // The elements without attributes or children, such as AiExternalEditor, ProjectsPath,
    // ThumbnailProperties and TableHeaderProperties, have to stay. addLists looks them up by name
    // to fill them and uses the result without a check, so removing one here would make it follow
    // a null pointer. The two histories have an empty attribute name and so become text; their
    // strings must be joined from the lists before writing and split again after reading.
    return
    {
        { "appWindow", { { "posx", &w.posx }, { "posy", &w.posy }, { "width", &w.width }, { "height", &w.height },
            { "maximised", &w.isMaximised } } },
        { "desktop", { { "resx", &g.desktopResX }, { "resy", &g.desktopResY } } },
        { "skin", { { "name", &g.skinName }, { "version", &carried.skinVersion } } },
        { "applicationpath", {},
            {
                { "batchList",
                    {
                        { "lastloadpath", &carried.batchListLastLoadPath },
                        { "lastsavepath", &carried.batchListLastSavePath },
                        { "lastsaveaspath", &carried.batchListLastSaveAsPath },
                        { "type", &carried.batchListType }
                    } },
                { "settings", { { "lastloadpath", &carried.settingLastLoadPath }, { "lastsavepath", &carried.settingLastSavePath } } },
                { "installproduct", { { "path", &g.installPath } } },
                { "catalogmanager", { { "sourcpath", &g.catalogSourcePath }, { "targetpath", &g.catalogTargetPath } } },
                { "migratecatalog", { { "targetpath", &g.migrateTargetPath } } },
                { "remixersettings", { { "lastsavepath", &carried.remixerLastSavePath }, { "type", &carried.remixerType } } },
                { "wizard", { { "lastsavepath", &carried.wizardLastSavePath }, { "type", &carried.wizardType } } }
            } },
        { "general", {},
            {
                { "option",
                    {
                        { "autoUpdateBrowser", &g.autoUpdateBrowser },
                        { "maintainSearchHistory", &g.maintainSearchHistory },
                        { "showTooltip", &g.showTooltip },
                        { "applyGlassEffectToBatchImage", &g.applyGlassEffectToBatchImage },
                        { "applySettingsOnBatchIcon", &g.applySettingsOnBatchIcon }
                    },
                    { soundAlerts } },
                { "dialog", {}, notices },
                { "PreviewStream", { { "StreamOption", &g.streamOption } } },
                { "LayerPreview", { { "LayerOptionState", &g.layerOptionState }, { "LayerOption", &g.layerOption } } },
                { "mode", { { "rendermode", &g.renderMode }, { "rampreviewmode", &g.ramPreviewMode } } },
                { "ExternalEditorPathForIllustrator", { { "ExternalEditorPathForIllustrator", &g.externalEditorPathForIllustrator } } },
                { "ExternalEditorPath", { { "ExternalEditorPath", &g.externalEditorPath } } },
                { "AiExternalEditor" },
                { "AnimationExternalEditor" },
                { "GraphicExternalEditor" },
                { "AbkExportDialog",
                    {
                        { "SaveFlag", &carried.exportSaveFlag },
                        { "ScalePer", &carried.exportScalePer },
                        { "ImageFormat", &carried.exportImageFormat },
                        { "OutputPath", &carried.exportOutputPath },
                        { "ScaleQuality", &carried.exportScaleQuality }
                    } },
                { "PhotoshopPath", { { "PhotoshopPath", &g.photoshopPath } } },
                { "CTAExternalEdtr", { { "CTAExternalEdtr", &g.ctaExternalEditorPath } } },
                { "DesignedBy", { { "DesignedBy", &g.designedBy } } },
                { "PreviewInEditWindowFlags",
                    {
                        { "Browser", &g.previewInEditWindowForBrowser },
                        { "Pattern", &g.previewInEditWindowForPattern },
                        { "Texture", &carried.previewInEditWindowForTexture },
                        { "Gradient", &carried.previewInEditWindowForGradient }
                    } },
                { "TzFont",
                    {
                        { "ShowFormatText", &g.showFormatText },
                        { "FormatTextOption", &g.formatTextOption },
                        { "ShowPoster", &g.showPoster }
                    } },
                { "ProjectsPath" },
                { "AfterEffects", { { "AfterEffects", &g.afterEffectsPath } } },
                { "AdobePrimierePath", { { "AdobePrimierePath", &g.adobePremierPath } } },
                { "MotionCutPath", { { "MotionCutPath", &carried.motionCutPath } } },
                { "VegasPath", { { "VegasPath", &carried.vegasPath } } },
                { "SelectedSourceResolutionType", { { "SelectedSourceResolutionType", &g.selectedSourceResolutionType } } },
                { "ThumbnailProperties" },
                { "TableHeaderProperties" }
            } },
        { "history", {}, { { "search", { { "", &g.searchHistoryText } } }, { "outputpath", { { "", &g.outputPathHistoryText } } } } },
        { "panels", {},
            {
                { "productview", { { "myproduct", &g.showAllProducts }, { "shymode", &g.shyMode }, { "CategoryMode", &g.categoryMode } } },
                { "browser",
                    {
                        { "type", &g.browserViewType },
                        { "lastviewedproduct", &g.lastViewedProduct },
                        { "lastviewedvolume", &g.lastViewedVolume },
                        { "lastviewedcategory", &g.lastViewedCategory },
                        { "lastviewedsubcategory", &g.lastViewedSubCategory },
                        { "lastviewedsubsubcategory", &g.lastViewedSubSubCategory },
                        { "TzDView", &g.tzdView },
                        { "TreePanelWidth", &g.treePanelWidth },
                        { "BatchPanelWidth", &g.batchPanelWidth }
                    },
                    {
                        { "thumbnail", { { "cvthdspeedoption", &g.cvtHDSpeedOption } } },
                        { "detail",
                            {
                                { "detailviewpreviewsize", &carried.detailViewPreviewSize },
                                { "autoPlay", &g.autoPlay },
                                { "autoExpand", &g.autoExpand },
                                { "type", &carried.detailViewType }
                            },
                            { { "column", { { "name", &g.columnName }, { "sort", &carried.columnSort } } } } },
                        { "communityBrowser", { { "sortByOption", &g.sortByOption }, { "itemsPerPageOption", &g.itemsPerPageOption } } },
                        { "ShownColumns",
                            {
                                { "Artist", &c.artist },
                                { "Composer", &c.composer },
                                { "CopyDate", &c.copyDate },
                                { "DiscID", &c.discID },
                                { "Duration", &c.duration },
                                { "Keywords", &c.keywords },
                                { "Lyricist", &c.lyricist },
                                { "Publisher", &c.publisher },
                                { "Volume", &c.volume },
                                { "Tempo", &c.tempo }
                            } }
                    } },
                { "batch", { { "viewtype", &g.batchViewType } } }
            } }
    };
}

// These attributes count by their places, so a new one belongs at the end; put in between, it
// would shift the values of existing files by one. The description points to productName, so the
// caller's string has to outlive the write or read.
PreferenceElement describeThumbnails (juce::String& productName, GeneralPreferences::ThumbnailView& view)
{
    return { "ProductThumProp",
        {
            { "ProductName", &productName },
            { "CellSize", &view.size },
            { "NoOfthumbnailSells", &view.cells },
            { "IsThumnailSizeFixed", &view.sizeFixed },
            { "ToShowThumbnailSize", &view.shownSize },
            { "IsDisplayNameShown", &view.nameShown },
            { "IsShowIcnsOnMouseOvr", &view.iconsOnMouseOver },
            { "CellSpacing", &view.gap }
        } };
}

// The name becomes that of the element and is copied, while the column is only pointed to. The
// place comes last for a reason: addColumns leaves it out when no column was moved, and visibility
// and width must then still be the first and second attribute.
PreferenceElement describeColumn (const juce::String& name, GeneralPreferences::HeaderProp& column)
{
    return { name, { { "visibility", &column.visibility }, { "width", &column.width }, { "place", &column.place } } };
}

// Gives three elements side by side without a common parent, so the caller chooses the element
// they belong to. None of them has a single attribute called like itself, so read finds their
// values by name, and one that is missing keeps what f had.
std::vector<PreferenceElement> describeWizardFormat (Wizard::Format& f)
{
    return
    {
        { "canvas", { { "resx", &f.canvasResX }, { "resy", &f.canvasResY } } },
        { "video",
            {
                { "framerate", &f.videoFrameRate },
                { "fields", &f.videoFields },
                { "format", &f.videoFormat },
                { "pixelaspectratio", &f.videoPixelAspectRatio }
            } },
        { "audio",
            {
                { "render", &f.audioRender },
                { "embedinvideo", &f.audioEmbedInVideo },
                { "samplerate", &f.audioSampleRate },
                { "bitdepth", &f.audioBitDepth },
                { "channel", &f.audioChannel },
                { "format", &f.audioFormat }
            } }
    };
}
