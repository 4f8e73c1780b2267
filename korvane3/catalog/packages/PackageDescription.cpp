/*
 * Turns a package's XML description into a flat list of catalog entries, with the tree kept in
 * their childIds. ProcessElement runs on the way into an element and ExitElement on the way out;
 * in between, openFolders holds the chain of unclosed folders and openItem the item being filled,
 * and inner tags add files, tracks, keywords and filters to them. An entry joins the result when
 * it closes. A browser with folder A around item x thus gives x, then A, and ParsingDone puts the
 * root in front: root, x, A.
 */
#include <korvane3/catalog/packages/PackageDescription.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>

using juce::String;

namespace
{
    enum Kind { text, integer, decimal };

    // Maps one XML attribute to a column. Where two lines share a column, as song_length and dpi
    // share duration, their valueIfMissing must agree, because emptyContent keeps that of the
    // later line.
    struct Attribute
    {
        const char *name, *column;
        Kind kind = text;
        const char* valueIfMissing = "";
    };

    // Lines that have no use for a column keep something of their own there, under a second name.
    const Attribute attributes[]
    {
        { "id", "itemId" },                        { "displayname", "displayName" },          { "contentType", "contentType" },
        { "trainingFor", "contentType" },          { "type1", "type1", integer, "1" },        { "type2", "type2" },
        { "softwareUsed", "type2" },               { "type3", "type3" },                      { "productUsed", "type3" },
        { "description", "description" },          { "resolution", "resolution" },            { "resx", "resx", integer, "0" },
        { "resy", "resy", integer, "0" },          { "originalfps", "originalFPS", decimal, "0" }, { "frames", "frames", integer, "0" },
        { "song_length", "duration" },             { "dpi", "duration" },                     { "alphatype", "alphaType", integer, "0" },
        { "thumbnailfilename", "thumbnail_image_name" }, { "thumbnailimage", "thumbnail_image_name" },
        { "previewfilename", "preview_file_name" },
        { "baseK3Version", "baseK3Version" },      { "VID", "VID" },                          { "Version", "Version" },
        { "VName", "VDName" },                     { "VNum", "VNum", integer, "-1" },         { "catId", "CatId" },
        { "catName", "CatName" },                  { "subCatId", "SubCatId" },                { "subCatName", "SubCatName" },
        { "subSubCatId", "SubSudCatId" },          { "subSubCatName", "SubSubCatName" },      { "volType", "VType" },
        { "PID", "PID", integer, "-1" },           { "prevSilenceOffset", "prevSilenceOffset", integer, "0" }, { "Url1", "Url1" },
        { "Url2", "Url2" },                        { "artist", "RES1" },                      { "folderName", "RES1" },
        { "composer", "RES2" },                    { "TTFFileName", "RES2" },                 { "lyricist", "RES3" },
        { "motiontype", "RES3" },                  { "publisher", "RES4" },                   { "seamlesslevel", "RES4" },
        { "BPM", "RES5", integer, "0" },           { "isIOL", "RES5", integer, "0" },         { "PRO", "RES6" },
        { "matteContentId", "RES6" },              { "CRDate", "RES7" },                      { "previewColourId", "RES7" },
        { "Tempo", "RES8" },                       { "matteName", "RES8" },                   { "pdfFilePath", "RES9" },
        { "removeColorMateId", "RES9" },           { "audio_file1", "audio_file1" },          { "audio_file2", "audio_file2" },
        { "full_screen_frame", "full_screen_frame", integer, "0" },
        { "thirdPartyPlugInInfo", "thirdPartyPlugInInfo" }
    };

    // Numbers are parsed and printed anew, so "12abc" becomes "12", and "abc" or an empty value
    // becomes "0". An empty type1 therefore ends as 0, while an absent one keeps its default of 1.
    // Decimals keep nine significant digits: 23.976023976 becomes "23.976024".
    String inForm (const String& value, Kind kind)
    {
        return kind == integer ? String (value.getIntValue())
             : kind == decimal ? String::formatted ("%.9g", value.getDoubleValue())
                               : value.substring (0, CatalogLimits::lettersOfText);
    }

    TzDownloadParserContent emptyContent()
    {
        TzDownloadParserContent content;

        // Each column of the table gets a value here, so ParseAttributes need only overwrite what
        // the element really has.
        for (const auto& attribute : attributes)
            content.columns.set (attribute.column, attribute.valueIfMissing);

        return content;
    }
}

std::vector<TzDownloadParserContent> TzDPreferenceParser::read (const String& description)
{
    // The parser gets a bare pointer, so the document has to outlive it.
    const auto document = xml::openForeign (description);
    TzDPreferenceParser parser (document.get());
    parser.StartParsing();
    return parser.getContents();
}

// Goes by the order of attributes in the element: if two of them share a column, the later one
// wins. Attributes that the table doesn't list are ignored, and names match in any case.
void TzDPreferenceParser::ParseAttributes (Content& content, int numAttributes) const
{
    for (int i = 0; i < numAttributes; ++i)
        for (const auto& [name, column, kind, missing] : attributes)
            if (GetAttributeName (i).equalsIgnoreCase (name))
                content.columns.set (column, inForm (GetAttributeValue (i).trim(), kind));

    // Comes after the loop, so that it sees the final values, whichever attributes they came from.
    for (auto* name : { "itemId", "displayName", "VDName" })
        content.columns.set (name, CatalogLimits::asName (content.columns[name]));

    // Taken after asName, so that the id which close() hands to the parent matches the itemId
    // column.
    content.id = content.columns["itemId"];
    content.title = CatalogLimits::asName (xml::attribute (*GetCurrentXmlElement(), "title"));
}

ProcedureStatus TzDPreferenceParser::ProcessElement (const String&, const String& tag, int numAttributes, ElementType)
{
    // Counts closed entries; folders and an item still open aren't in contents yet.
    if (contents.size() >= CatalogLimits::items)
    {
        juce::Logger::writeToLog ("A package is refused: it has too many items");
        contents.clear();
        // Otherwise ParsingDone would put the first open folder into the emptied list.
        openFolders.clear();
        return ProcedureStatus::Failed;
    }

    if (tag.equalsIgnoreCase ("browser"))
    {
        // The root is left open by ExitElement, so it stays at the front of openFolders until
        // ParsingDone.
        openFolders.push_back (emptyContent());
        openFolders.back().id = Content::root;
    }
    else if (tag.equalsIgnoreCase ("folder"))
    {
        openFolders.push_back (emptyContent());
        ParseAttributes (openFolders.back(), numAttributes);
    }
    else if (tag.equalsIgnoreCase ("content"))
    {
        openItem = emptyContent();
        openItem->isItem = true;
        ParseAttributes (*openItem, numAttributes);
    }
    else
    {
        addPart (tag);
    }

    return ProcedureStatus::Success;
}

// What belongs to the item, or to the folder where no item is open.
void TzDPreferenceParser::addPart (const String& tag)
{
    // Taken by position: the first attribute counts, whatever its name. readTrack, in contrast,
    // looks its attributes up by name.
    const auto value = GetAttributeValue (0).trim();
    auto* owner = openItem ? &*openItem : openFolders.empty() ? nullptr : &openFolders.back();

    if (owner != nullptr && tag.equalsIgnoreCase ("name") && value.isNotEmpty())
        owner->additionalFiles.add (value);

    // Folders take file names alone; the parts below need an open item.
    if (! openItem)
        return;

    // Tracks beyond the limit match no other branch and are dropped, while the item itself is
    // kept.
    if (tag.equalsIgnoreCase ("track") && openItem->tracks.size() < CatalogLimits::tracksOfItem)
        openItem->tracks.push_back (readTrack());
    else if (tag.equalsIgnoreCase ("keywords"))
        CatalogLimits::addKeywords (openItem->keywords, value);
    else if (tag.equalsIgnoreCase ("key") && value.isNotEmpty())
        CatalogLimits::addKeywords (openItem->keywords, value + ",");
    else if (tag.equalsIgnoreCase ("filter"))
        openItem->filters.emplace_back (value, GetAttributeValue (1).isNotEmpty() ? GetAttributeValue (1) : String ("0"));
}

TracksInfo TzDPreferenceParser::readTrack() const
{
    const auto* element = GetCurrentXmlElement();
    TracksInfo track;
    track.name = xml::attribute (*element, "name").trim();
    track.defaultTrack = xml::attribute (*element, "default").trim();
    // Any number but 0 counts as true, and 1 is the fallback for a track without a state.
    track.state = xml::intAttribute (*element, "state", 1) != 0;
    track.links = xml::attribute (*element, "links");
    track.duration = xml::attribute (*element, "duration");
    return track;
}

void TzDPreferenceParser::ExitElement (const String&, const String& tag)
{
    if (tag.equalsIgnoreCase ("content") && openItem)
    {
        // Empties openItem before closing, so that later parts go to the enclosing folder.
        close (*std::exchange (openItem, std::nullopt));
    }
    else if (tag.equalsIgnoreCase ("folder") && ! openFolders.empty())
    {
        auto folder = std::move (openFolders.back());
        // Must come before close(), which adds the id to the innermost open folder: that has to be
        // the parent, not the folder itself.
        openFolders.pop_back();
        close (std::move (folder));
    }
}

void TzDPreferenceParser::close (Content content)
{
    // The id is read here, before the move below empties the content. With no folder open, the
    // entry is listed without a parent.
    if (! openFolders.empty())
        openFolders.back().childIds.add (content.id);

    contents.push_back (std::move (content));
}

void TzDPreferenceParser::ParsingDone()
{
    // Without any open folder there is no root to add, and the list stays as it is.
    if (! openFolders.empty())
        contents.insert (contents.begin(), std::move (openFolders.front()));

    openFolders.clear();
}
