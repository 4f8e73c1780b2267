/*
 * Walks the XML tree depth first and puts what it finds into the store. The constructor flattens
 * the nested descriptions into one map, keyed by lower-case name, so that a lookup needs no path.
 * For an element below the parent, readElement first singles out product defaults, then offers the
 * element to readListEntry, and otherwise applies the matching description and goes down into the
 * children. The parent's lower-case tag travels along, because some tags mean something only under
 * a certain parent. The store passed in must outlive the parser, which keeps references to it and
 * to its general part.
 */
#include <korvane3/preferences/PreferenceParser.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <markupscan/XmlNames.h>

// Written in lower case because readChildren hands on the parent's tag in lower case, and
// startsWith is case-sensitive.
static constexpr const char* columnsOfProduct = "productheader_";    // the product type follows

PreferenceParser::PreferenceParser (KvUserPreferences& toFill) : store (toFill), general (toFill.general())
{
    // A std::function with a name, captured by reference, because the lambda has to call itself
    // for the children.
    const std::function<void (const PreferenceElement&)> add = [&] (const PreferenceElement& element)
    {
        // emplace keeps what is already there: when two descriptions have the same name in lower
        // case, the one met first is used, and a parent comes before its children.
        elements.emplace (element.name.toLowerCase(), element);
        std::for_each (element.children.begin(), element.children.end(), add);
    };

    const auto all = describePreferences (store.getPreferenceData());
    std::for_each (all.begin(), all.end(), add);
}

void PreferenceParser::readChildren (const juce::XmlElement& parent)
{
    for (const auto* element : parent.getChildIterator())
        if (! element->isTextElement())
            readElement (parent.getTagName().toLowerCase(), *element);
}

// The steps go from the special to the general. A branch that returns early also keeps the
// children from being visited, so their tags can't be mistaken for preferences of the same name.
void PreferenceParser::readElement (const juce::String& parent, const juce::XmlElement& element)
{
    const auto tag = element.getTagName().toLowerCase();

    if (tag == "defaultsettings")
    {
        readDefaultSettings (element);    // what stands inside is the product's, whatever it is called
        return;
    }

    if (readListEntry (parent, element))
        return;

    const auto known = elements.find (tag);

    // A wizard outside applicationpath isn't read with this description, but its children are
    // still visited below, which is how an hd or sd within it gets to readListEntry.
    if (known != elements.end() && (tag != "wizard" || parent == "applicationpath"))
        known->second.read (element);

    // This has to follow the read above, since it replaces what that left. An element without
    // attributes counts as empty too, as getAttributeValue gives an empty string for an index that
    // isn't there.
    if (tag == "selectedsourceresolutiontype" && element.getAttributeValue (0).isEmpty())
        general.selectedSourceResolutionType = -1;

    if (tag == "soundalerts")
    {
        // True for an attribute that is present but empty. One that is missing altogether leaves
        // the sound as it is.
        const auto isEmpty = [&] (const char* file) { const auto* text = xml::findAttribute (&element, file); return text != nullptr
                                                       && text->isEmpty(); };

        if (general.alertOnRenderComplete && isEmpty ("userSelectedRCAlertFile"))
            general.userSelectedRCAlertFile = KvUserPreferences::alertSound ("Alert.ogg");

        if (general.alertOnInsertDisc && isEmpty ("userSelectedIDAlertFile"))
            general.userSelectedIDAlertFile = KvUserPreferences::alertSound ("Chord.ogg");

        // Unlike the two cases above, this looks at the value itself, so a missing attribute
        // doesn't matter, nor does whether the alert is switched on.
        if (general.currentRCAlertFileName.isEmpty())
            general.currentRCAlertFileName = KvUserPreferences::alertSound ("Alert.ogg");
    }

    // Unknown elements are gone through as well, so a known one inside an unknown wrapper is still
    // found.
    readChildren (element);
}

// Handles elements that repeat or whose meaning hangs on the parent. True means that the element
// is used up, even if nothing could be taken from it, and readElement then leaves its children
// alone. The parent is tested before the tag, so a column or a wizard value may share its name
// with one of the later entries.
bool PreferenceParser::readListEntry (const juce::String& parent, const juce::XmlElement& element)
{
    const auto tag = element.getTagName().toLowerCase();

    if (parent.startsWith (columnsOfProduct))
    {
        // The column keeps the tag as the file spells it, not in lower case, and the comparison of
        // names below is exact.
        GeneralPreferences::HeaderProp column { element.getTagName() };
        describeColumn (column.columnName, column).readByPlace (element);

        // They are kept in the order in which the user has put them. Without places it is that of the file.
        auto& columns = store.GetHeaderOnProductType ((ProductTypes) parent.fromFirstOccurrenceOf ("_", false, false).getIntValue());
        // Taking out the column of the same name first keeps it from standing there twice, whether
        // it was there beforehand or the file repeats it. Columns that the file doesn't mention
        // stay.
        std::erase_if (columns, [&] (auto& known) { return known.columnName == column.columnName; });
        // The list must already be sorted by place. upper_bound goes behind equal places: with 1,
        // 3, 3 known, a new 3 lands at the end and a 2 directly after the 1.
        columns.insert (std::upper_bound (columns.begin(), columns.end(), column, [] (auto& a, auto& b) { return a.place < b.place; }),
                        column);
        return true;
    }

    if (parent == "hd" || parent == "sd")
    {
        auto& wizard = store.getPreferenceData().wizard;

        for (const auto& known : describeWizardFormat (parent == "hd" ? wizard.hd : wizard.sd))
            if (tag == known.name)
                known.read (element);

        return true;
    }

    // The three kinds of editor differ only in the map they fill. For other tags the pointer is
    // null and the block is skipped.
    if (auto* editors = tag == "aieditor" ? &general.aiEditors : tag == "animationeditor" ? &general.animationEditors
                                                               : tag == "graphicseditor" ? &general.graphicsEditors : nullptr)
    {
        const auto name = xml::attribute (element, "Name"), path = xml::attribute (element, "Path");

        // An entry lacking its name or path is dropped. Of two with the same name, the later one
        // wins.
        if (name.isNotEmpty() && path.isNotEmpty())
            (*editors)[name] = path;

        return true;
    }

    if (tag == "project")
    {
        // Read by position, whatever the attributes are called: the first is the number used as
        // key, the second the path. A first one that isn't a number gives key 0.
        general.projectDefaultPaths[element.getAttributeValue (0).getIntValue()] = element.getAttributeValue (1);
        return true;
    }

    if (tag == "productthumprop")
    {
        juce::String product;
        GeneralPreferences::ThumbnailView view;

        // It came later than the others, and has stood among them.
        auto others = element;
        // Without the attribute the view keeps the gap it was constructed with. The work is done
        // on a copy because the element is const and the attribute has to be removed from it.
        view.gap = others.getIntAttribute ("CellSpacing", view.gap);
        others.removeAttribute ("CellSpacing");
        describeThumbnails (product, view).readByPlace (others);

        // The view is filed under the product's type, not its name, so an entry whose name gives
        // no type is dropped.
        if (const auto type = ProductNames::getProductTypeOnProductName (product); type != kNoProductType)
            general.thumbnailViews[type] = view;

        return true;
    }

    return false;
}

// Builds a complete record before the store sees it. When the product can't supply item or output
// settings, the function leaves early and the store keeps what it has for that product.
void PreferenceParser::readDefaultSettings (const juce::XmlElement& element)
{
    // A missing type reads as 0. If there is no facade for it, the element is dropped below
    // instead of being carried along, as that needs a type above 0.
    const auto type = (ProductTypes) element.getIntAttribute ("type");
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type);
    juce::Logger::writeToLog ("Reading 'DefaultSettings' of " + ProductNames::getProductNameOnProductType (type) + " from preference xml");

    if (facade == nullptr)    // the user may have gone back to this version, and update again
        return type > 0 ? store.carryDefaultSettings (element) : void();

    auto record = std::make_unique<ItemProductSettings>();
    record->productType = type;
    record->itemSettings = facade->getItemSettingsFromPrefXml();
    record->outputSettings = facade->getOutputSettingsFromPrefXml();

    if (record->itemSettings == nullptr || record->outputSettings == nullptr)
        return;

    record->itemSettings->readPrefernceXml (element, false);
    PicturesOfDocument::readThoseOfOthers (element);
    record->outputSettings->readPrefernceOutputXml (element);
    record->additionalSettings = facade->getAdditionalSettingForUserPrefs (element);

    // The element may yield no additional settings; the product's defaults then take their place.
    if (record->additionalSettings == nullptr)
        record->additionalSettings = facade->getDefaultAdditionalSettingsForUserPrefs();

    // Ownership passes to the store here, so the record must not be touched afterwards.
    store.setDefaultSettingsForProduct (std::move (record));
}
