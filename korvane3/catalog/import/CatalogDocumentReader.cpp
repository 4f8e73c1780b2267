/*
 * Fills a CatalogDocument in one walk over the XML. ProcessElement first refuses what is too large
 * or leads out of its folder, then passes the element on: the root to readProduct, those in the
 * formats() table to readFields, the rest to the methods for fonts or items. The table's elements
 * write into running records, and openItem stores a copy of the category once an item needs it.
 * openItems is the stack of items being read, which closeItem pops. The product has to come before
 * the volume, and the volume before its items, because rules() and hasForm() depend on both.
 */
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogDocumentReader.h>
#include <korvane3/data/state/ProductLine.h>
#include <markupscan/XmlNames.h>
#include <variant>

using juce::String;
using juce::StringArray;

namespace
{
    using Field = std::variant<String AllProducts::*, int AllProducts::*, double AllProducts::*, String categoryInfo::*,
        int categoryInfo::*,
                               String PreviewDiscInfo::*, int PreviewDiscInfo::*, double PreviewDiscInfo::*, bool PreviewDiscInfo::*>;

    // One element made of fixed fields. The type of a member pointer also tells which record the
    // field lies in, so an element can fill several: "volume" sets fields of the volume and
    // defaults for its categories.
    struct ElementFormat
    {
        const char* tag;
        std::vector<Field> cleared;                      // when the element begins
        bool clearsLevels;                               // the names of the category as well
        std::vector<std::pair<const char*, Field>> attributes;
    };

    using V = AllProducts;
    using C = categoryInfo;
    using P = PreviewDiscInfo;

    // Clearing decides what is inherited. A "category" without preview_path_on_disc has none, as
    // the field is cleared, but without sourcefiletype it keeps the one of the volume or of the
    // category before it. A "subsubcategory" clears nothing and so keeps the path of its
    // subcategory.
    const std::vector<ElementFormat>& formats()
    {
        static const std::vector<ElementFormat> all
        {
            { "volume", {}, false, {
                { "id", &V::name }, { "name", &V::displayName }, { "number", &V::number }, { "volumetype", &V::type },
                { "renderPlatform", &V::renderPlatform }, { "preview_discid", &V::previewDiscId },
                { "sourcealphatype", &V::sourceAlphaType },
                { "totalPreviewSize", &V::totalPreviewSize }, { "totalSourceSize", &V::totalSourceSize },
                { "masterDiscId", &V::masterDiscId },
                { "masterLableName", &V::masterLabelName }, { "NewProductName", &V::newProductName }, { "GroupId", &V::groupId },
                { "preview_prefix", &C::previewPrefix }, { "preview_suffix", &C::previewSuffix },
                { "preview_install_dir", &C::previewInstallDir },
                { "preview_path_on_disc", &C::previewPathOnDisc }, { "peer_preview_path_on_disc", &C::peerPreviewPathOnDisc },
                { "preview_thumbnail_suffix", &C::previewThumbnailSuffix }, { "sourcefiletype", &C::sourceFileType },
                { "install_size_img", &C::imageSize }, { "install_size_img_mov", &C::imageAndMovieSize },
                { "layeredPreviews_install_size", &C::layeredPreviewsSize }, { "mergedPreviews_install_size", &C::mergedPreviewsSize } } },

            { "disc", { &C::peerSource, &C::parentId, &C::parentPeerId, &C::discId, &C::discNumber }, true,
              { { "id", &C::discId }, { "number", &C::discNumber } } },

            { "PreviewFromDisc",
              { &C::peerSource, &C::parentId, &C::parentPeerId, &C::discId, &C::discNumber, &C::previewDiscId, &C::previewDiscNumber },
              true,
              { { "id", &C::previewDiscId }, { "number", &C::previewDiscNumber } } },

            { "parent", { &C::parentId, &C::parentName, &C::parentPeerId }, false,
              { { "id", &C::parentId }, { "name", &C::parentName }, { "peerId", &C::parentPeerId } } },

            { "peersource", { &C::peerSource }, false, { { "src", &C::peerSource } } },

            { "category", { &C::previewPathOnDisc }, true, {
                { "id", &C::id }, { "name", &C::name }, { "preview_suffix", &C::previewSuffix },
                    { "preview_path_on_disc", &C::previewPathOnDisc },
                { "preview_thumbnail_suffix", &C::previewThumbnailSuffix }, { "sourcefiletype", &C::sourceFileType },
                { "install_size_img", &C::imageSize }, { "install_size_img_mov", &C::imageAndMovieSize },
                { "layeredPreviews_install_size", &C::layeredPreviewsSize }, { "mergedPreviews_install_size", &C::mergedPreviewsSize } } },

            { "subcategory", { &C::previewPathOnDisc, &C::subId, &C::subName, &C::subSubId, &C::subSubName }, false,
              { { "id", &C::subId }, { "name", &C::subName }, { "preview_path_on_disc", &C::previewPathOnDisc } } },

            { "subsubcategory", {}, false,
              { { "id", &C::subSubId }, { "name", &C::subSubName }, { "preview_path_on_disc", &C::previewPathOnDisc } } },

            { "PreviewDisc", { &P::discId, &P::discNumber }, false, { { "id", &P::discId }, { "number", &P::discNumber } } },

            { "previewFolder", { &P::folderId }, false, {
                { "id", &P::folderId }, { "previewSize", &P::previewSize }, { "makePreview", &P::makePreview }, { "resX", &P::resX },
                    { "resY", &P::resY } } }
        };

        return all;
    }

    void read (const String& text, String& value)    { value = CatalogLimits::asName (text); }
    void read (const String& text, int& value)       { value = text.getIntValue(); }
    void read (const String& text, double& value)    { value = text.getDoubleValue(); }
    // Goes by the number: "1" and "0.5" are true, "0" and an empty text are false.
    void read (const String& text, bool& value)      { value = text.getDoubleValue() != 0; }

    bool same (const String& tag, const char* name)    { return tag.equalsIgnoreCase (name); }

    bool isOneOf (const String& tag, std::initializer_list<const char*> names)
    {
        return std::any_of (names.begin(), names.end(), [&] (auto* name) { return same (tag, name); });
    }

    // Such a name would lead out of the disc, or out of the folder that the volume is installed in. Most attributes become one, and some
    // are joined: "." and "./x" are such a name, too.
    bool leadsOut (const String& attribute, const String& value)
    {
        // Leading blanks are dropped first, so that they can't hide a slash or a tilde.
        const auto whole = value.trimStart();
        const bool isText = isOneOf (attribute, { "name", "displayname", "description", "keywords", "value" });

        if (! isText && (whole.startsWithChar ('/') || whole.startsWithChar ('~')))
            return true;

        if (! whole.containsChar ('.'))
            return false;

        // For example, "a/../b" is refused even in a description, while "Vol. 2" passes as a name.
        // ".mov" passes as a preview_suffix, being a single name, but ".x" is refused as an id and
        // "./x" as a suffix.
        auto names = StringArray::fromTokens (whole, "/\\", {});
        names.trim();
        const bool isPath = names.size() > 1 || attribute.endsWithIgnoreCase ("id");    // endings are like ".mov"
        const bool isHidden = std::ranges::any_of (names, [] (auto& name) { return name.startsWithChar ('.'); });
        return names.contains ("..") || (! isText && isPath && isHidden);
    }

    StringArray list (const String& text)
    {
        auto entries = StringArray::fromTokens (text, ",", {});
        entries.trim();
        entries.removeEmptyStrings();
        // JUCE limits the range to what is there, so a list of up to 1000 entries stays whole.
        entries.removeRange (CatalogLimits::entriesOfList, entries.size());
        return entries;
    }
}

// These let readFields get from the record type in a member pointer to the object that is being
// filled.
template <> AllProducts&     XMLReader::record()    { return catalog.volume; }
template <> categoryInfo&    XMLReader::record()    { return category; }
template <> PreviewDiscInfo& XMLReader::record()    { return previewDisc; }

String XMLReader::textOf (const char* attribute) const    { return xml::attribute (*GetCurrentXmlElement(), attribute).trim(); }

// Logs the reason and returns Failed, so that a check can end the walk in one statement. The name
// in the message is empty until the volume has been read.
ProcedureStatus XMLReader::refuse (const String& reason) const
{
    juce::Logger::writeToLog ("The catalog document of " + catalog.volume.name + " is refused: it " + reason);
    return ProcedureStatus::Failed;
}

// All checks come before the element changes the catalog. Cancelling has a status of its own, so
// that callers can tell it from a refused document.
ProcedureStatus XMLReader::ProcessElement (const String& parentTag, const String& tag, int numAttributes, ElementType)
{
    if (juce::Thread::currentThreadShouldExit())
        return ProcedureStatus::UserCanceld;

    for (int i = 0; i < numAttributes; ++i)
    {
        const auto& value = GetAttributeValue (i);
        lettersRead += value.getNumBytesAsUTF8();    // which is quicker than to count them

        if (leadsOut (GetAttributeName (i), value))
            return refuse ("names " + value);
    }

    // The name comes from the id of the first volume, so this has to be asked before readFields
    // overwrites it.
    if (same (tag, "volume") && catalog.volume.name.isNotEmpty())
        return refuse ("has several volumes");

    if (const auto disc = same (tag, "volume") ? textOf ("preview_discid") : String(); disc.isNotEmpty() && ! isDiscId (disc))
        return refuse ("names the disc " + disc);

    // An element without a parent is the root, and readProduct expects it to be the product.
    if (parentTag.isEmpty() && ! same (tag, "product"))
        return refuse ("describes no volume");

    if (catalog.items.size() >= CatalogLimits::items && isOneOf (tag, { "content", "folder" }))
        return refuse ("has too many items");

    if (catalog.categories.size() > CatalogLimits::categories)    // each may have keys of its own
        return refuse ("has too many categories");

    constexpr std::size_t mostRepeated = 50'000'000;    // of the largest document, too

    // Short texts can grow large when they are copied with each category. The bound is 20 times
    // what was read, within fixed limits: 5000 bytes read still allow 200,000 letters, 100,000
    // allow 2,000,000, and 3,000,000 allow 50,000,000 instead of 60,000,000.
    if (lettersRepeated > std::clamp (20 * lettersRead, CatalogLimits::repeatedLetters, mostRepeated))
        return refuse ("repeats long names too often");

    // The order matters: the fixed fields are read for fonts too, and parts of an item only count
    // while one is open, since item() needs an entry in openItems.
    if (parentTag.isEmpty())
        readProduct();
    else if (readFields (tag))
        {}
    else if (hasForm (CatalogTraits::Form::fonts))
        readFontElement (parentTag, tag);
    else if (same (tag, "content"))
    {
        openItem (parentTag);
        isMotionDesigner() ? readItemWithFixedKeys() : readItem (numAttributes);
    }
    else if (! openItems.empty())
        readPartOfItem (tag);

    return ProcedureStatus::Success;
}

// Does what can only be done once the children are known: ends an item, or joins its track names
// to one column.
void XMLReader::ExitElement (const String&, const String& tag)
{
    if (hasForm (CatalogTraits::Form::fonts))
        closeFontElement (tag);
    else if (openItems.empty())
        return;
    else if (same (tag, "content"))
        closeItem();
    else if (same (tag, "tracks"))
    {
        // The key and its value are added together, as both lists must stay equally long. The
        // names are then cleared, or the next item would get them as well.
        item().keys.add ("tracks");
        item().values.add (trackNames.joinIntoString (","));
        trackNames.clear();
    }
}

void XMLReader::readProduct()
{
    auto& product = catalog.product;
    product.id = product.name = CatalogLimits::asName (textOf ("id"));
    // From here on rules() answers for this line; before, it is asked with kNoProductType.
    product.type = lineOfDocument (product.id);
    // A product that doesn't mention it has single content; one that does has it only with "true",
    // in any case.
    product.singleContent = ! xml::findAttribute (GetCurrentXmlElement(), "singlecontent") || same (textOf ("singlecontent"), "true");
    product.downloadable = textOf ("IsDownloadableProduct").getIntValue() != 0;
    catalog.volume.version = CatalogLimits::asName (textOf ("version"));

    if (const auto name = textOf ("name"); name.isNotEmpty())
        product.name = name;
}

// False for an element that isn't made of fixed fields.
bool XMLReader::readFields (const String& tag)
{
    const auto format = std::find_if (formats().begin(), formats().end(), [&] (auto& f) { return same (tag, f.tag); });

    if (format == formats().end())
        return false;

    // The field's type picks both the record and the overload of read(), so one call serves texts,
    // numbers and switches.
    const auto set = [this] (const Field& field, const String& text)
    {
        std::visit ([&]<typename Record, typename Type> (Type Record::* member) { read (text, record<Record>().*member); }, field);
    };

    // An empty text sets a field to an empty string, 0 or false. This has to come before the
    // attributes, which would otherwise be wiped again.
    for (auto& field : format->cleared)
        set (field, {});

    if (format->clearsLevels)
        category.id = category.name = category.subId = category.subName = category.subSubId = category.subSubName = String();

    // An attribute that is absent leaves its field alone, which is how earlier values carry over
    // to later elements.
    for (auto& [name, field] : format->attributes)
        if (const auto* value = xml::findAttribute (GetCurrentXmlElement(), name))    // the first of that name, as for all other readers
            set (field, *value);

    if (catalog.volume.displayName.isEmpty())
        catalog.volume.displayName = catalog.volume.name;

    // The copy includes the disc id and number that the last PreviewDisc left in previewDisc.
    // Folders beyond the limit are left out without refusing the document.
    if (same (tag, "previewFolder") && catalog.previewFolders.size() < CatalogLimits::parts)
    {
        catalog.previewFolders.push_back (previewDisc);
        lettersRepeated += (std::size_t) (previewDisc.discId.length() + previewDisc.folderId.length());
    }

    // The next item stores a new copy of the category. Items with no such element between them
    // share one entry, and a category without items never gets one.
    categoryIsStored = false;
    return true;
}

// Volumes of the type "PRO" do so in any line. Elsewhere the line's rules decide, and a
// refersOnlyIn that is null means all types.
bool XMLReader::refersToItems() const
{
    const auto& type = catalog.volume.type;
    return same (type, "PRO") || (rules().refersToItems && (rules().refersOnlyIn == nullptr || same (type, rules().refersOnlyIn)));
}

// Counts the texts that storing one more copy of a category repeats, for the bound in
// ProcessElement. A new text field of categoryInfo has to be added here too.
static std::size_t lettersOf (const categoryInfo& c)
{
    const auto texts = { &c.parentId, &c.parentName, &c.parentPeerId, &c.peerSource, &c.discId, &c.id, &c.name, &c.subId, &c.subName,
                         &c.subSubId, &c.subSubName, &c.sourceFileType, &c.previewPrefix, &c.previewSuffix, &c.previewInstallDir,
                         &c.previewPathOnDisc, &c.peerPreviewPathOnDisc, &c.previewThumbnailSuffix, &c.previewDiscId };
    std::size_t sum = 0;

    for (const auto* text : texts)
        sum += (std::size_t) text->length();

    return sum;
}

void XMLReader::openItem (const String& parentTag)
{
    // Only the first item after a change stores the category; exchange() tests and sets the flag
    // in one step.
    if (! std::exchange (categoryIsStored, true))
    {
        catalog.categories.push_back (category);
        lettersRepeated += lettersOf (category);
    }

    CatalogItem opened;
    opened.category = catalog.categories.size() - 1;

    // For example, an item at place 0 directly below a category gets belowVolume, and one inside
    // it gets 0 as its parent. An item that lies elsewhere stays notInTree.
    if (isMotionDesigner())
        opened.parent = ! openItems.empty()         ? (int) openItems.back().place
                      : same (parentTag, "category") ? CatalogItem::belowVolume
                                                     : CatalogItem::notInTree;
    // item() is still the enclosing item here, because the new one is pushed only afterwards.
    if (! openItems.empty())
        item().isFolder = true;

    // The size before the push is the place that the new item gets. Places are kept instead of
    // pointers, since the vector may move its items when it grows.
    openItems.push_back ({ catalog.items.size() });
    catalog.items.push_back (std::move (opened));
}

// Makes a column of each attribute, in the document's order, except those that get a field of
// their own or that the catalog assigns. Their values are held to the limits here, before anything
// is stored.
void XMLReader::readItem (int numAttributes)
{
    const bool refers = refersToItems();
    auto& current = item();

    for (int i = 0; i < numAttributes; ++i)
    {
        const auto key = GetAttributeName (i);
        const bool isName = isOneOf (key, { "id", "name", "displayname" });
        const auto value = isName ? CatalogLimits::asName (GetAttributeValue (i))
                                  : GetAttributeValue (i).trim().substring (0, CatalogLimits::lettersOfText);

        // CatalogItem::id() reads the first value, so columns that stand before the id are
        // dropped: x, id, name become id, name.
        if (same (key, "id"))      // counts from here
        {
            current.keys.clear();
            current.values.clear();
        }
        else if (isOneOf (key, { "itemIdentifier", "contentIdentifier" }))    // these the catalog gives
            continue;
        else if (same (key, "sourceFileSize") || (rules().namesAuthors && same (key, "source_size")))
        {
            // The number is kept in any case; the rules only decide whether it becomes a column as
            // well.
            current.sourceFileSize = value.getDoubleValue();

            if (! rules().keepsSourceSize)
                continue;
        }
        else if (rules().matchesAnimations && same (key, "matchingAnimation") && value.isNotEmpty())
        {
            // Without its ending, as attachSoundsTo compares it with the ids of animations:
            // "bear.mov" becomes "bear".
            current.matchingAnimation = value.upToFirstOccurrenceOf (".", false, false);
            continue;
        }
        else if (rules().matchesAnimations && same (key, "audio_offset_for_PAL"))
        {
            current.palOffset = value;
            continue;
        }
        else if (rules().namesAuthors && value.isNotEmpty()
                  && isOneOf (key, { "artist", "composer", "lyricist", "Tempo" }))
            current.keywords << value << ",";

        // Notes the place that the value is about to get, so this must come before it is added.
        // With id and name stored, a wipename gets place 2.
        if (refers && value.isNotEmpty()
             && (isOneOf (key, { "wipename", "revealername", "audio_file", "audio_file1", "audio_file2" })
                  || (same (key, "psdFileName") && same (category.peerSource, "false"))))
            current.references.push_back (current.values.size());

        current.keys.add (key);
        current.values.add (value);
    }
}

// The line's columns were fixed before its first document was read.
void XMLReader::readItemWithFixedKeys()
{
    auto& current = item();

    // A key is added whether or not the element has the attribute, so the items agree in the
    // number and order of their columns. The id has to stay first for CatalogItem::id().
    for (auto* key : { "id", "type", "originalfps", "resx", "resy", "resolution", "frames", "name", "description", "sourceFileSize",
                       "previewFileSize",
                       "previewtype", "Invert", "motiontype", "encodingtype", "seamlesslevel", "level", "thirdPartyPlugInInfo", "matteName",
                       "previewColourId", "isIOL", "matteContentId", "canBeOpndWthExtr", "dpi" })
    {
        current.keys.add (key);
        current.values.add (textOf (key).substring (0, CatalogLimits::lettersOfText));
    }

    current.sourceFileSize = textOf ("sourceFileSize").getDoubleValue();
}

const CatalogTraits& XMLReader::rules() const           { return ProductLine::of (catalog.product.type).catalog; }
// Holds only once the volume has been read, as its number is 0 until then.
bool XMLReader::hasForm (CatalogTraits::Form f) const    { return rules().form == f && catalog.volume.number >= rules().formFrom; }
// Only the whole number in front counts: "12.3" is compared as 12.
bool XMLReader::hasTrackRecords() const                  { return catalog.volume.version.getIntValue() >= rules().trackRecordsSince; }

void XMLReader::readPartOfItem (const String& tag)
{
    constexpr std::size_t mostNames = 1000;
    auto& current = item();
    // The first attribute, whatever it is called.
    const auto first = GetAttributeValue (0);

    if (same (tag, "keywords") || same (tag, "key"))
    {
        // Puts a comma between entries unless one is there: "sky" and "blue" become "sky,blue".
        // readItem leaves one behind an artist, for instance.
        if (first.isNotEmpty())
            CatalogLimits::addKeywords (current.keywords, (current.keywords.isEmpty() || current.keywords.endsWithChar (',') ? "" : ",")
                                                              + first);
    }
    else if (same (tag, "track") && current.tracks.size() < CatalogLimits::tracksOfItem)
    {
        // Newer documents give full records; for older ones the names are gathered until
        // ExitElement joins them.
        if (hasTrackRecords())
            current.tracks.push_back ({ xml::intAttribute (*GetCurrentXmlElement(), "id", -1), textOf ("name"), textOf ("default"),
                                        textOf ("links"),
                                        xml::attribute (*GetCurrentXmlElement(), "state", "1") == "1" });
        else
            trackNames.add (first.trim());
    }
    else if (same (tag, "Filters"))
    {
        // The set in openItems finds duplicates without searching the list. Names from such a list
        // carry no relevance, hence "0".
        for (const auto& name : list (first))
            if (current.filters.size() < mostNames && openItems.back().filters.insert (name).second)
                current.filters.emplace_back (name, "0");
    }
    else if (same (tag, "filter"))
    {
        // The second attribute, so "Blur" followed by "80" is stored as that pair; a missing
        // relevance becomes "0".
        const auto relevance = GetAttributeValue (1).trim();
        const bool isOfTemplate = hasForm (CatalogTraits::Form::packages);    // these name their attributes
        current.filters.emplace_back (isOfTemplate ? textOf ("name") : first.trim(), isOfTemplate || relevance.isEmpty() ? "0" : relevance);
        // Keeps a later "Filters" list from adding the same name again.
        openItems.back().filters.insert (current.filters.back().first);
    }
    else if (same (tag, "vectors"))
    {
        // Compared in lower case, so of "Leaf, leaf" only the first spelling is kept.
        for (const auto& name : list (first))
            if (current.vectors.size() < int (mostNames) && openItems.back().vectors.insert (name.toLowerCase()).second)
                current.vectors.add (name);
    }
}

void XMLReader::closeItem()
{
    auto& closed = item();

    // readItem ends what it adds with a comma, which is one too many if no keyword followed.
    if (closed.keywords.endsWithChar (','))
        closed.keywords = closed.keywords.dropLastCharacters (1);

    // The enclosing item, if there is one, becomes the current one again.
    openItems.pop_back();
}
