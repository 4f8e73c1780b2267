/*
 * Turns the nested elements of a font volume into a flat list of items and a table of what lies in
 * which folder. readFontElement() puts each content or folder on the stack `openFontNodes`, and
 * names and keywords that follow go to the node on top. closeFontElement() takes it off, links it
 * with its parent and moves it to catalog.items, so children come there before their folder. Both
 * must be called in the order in which the document opens and closes its elements.
 */
#include <korvane3/catalog/import/CatalogDocumentReader.h>
#include <markupscan/XmlNames.h>

using juce::String;

// The font line's volumes are trees: their folders are items too, and all have the same nine columns.
namespace
{
    constexpr auto treeRoot = "$$LY$$ROOT$$";
    constexpr int hasMoreItems = 5, hasChildItems = 6;    // columns

    bool same (const String& tag, const char* name)    { return tag.equalsIgnoreCase (name); }
}

void XMLReader::readFontElement (const String& parentTag, const String& tag)
{
    if (same (tag, "content") || same (tag, "folder"))
    {
        CatalogItem node;
        const auto nameIn = [this] (const char* attribute) { return CatalogLimits::asName (textOf (attribute)); };
        // The order is that of the columns. The two "0" are hasMoreItems and hasChildItems, which
        // can be known only later and are set in closeFontElement().
        node.values = { nameIn ("id"), nameIn ("name"), String (xml::intAttribute (*GetCurrentXmlElement(), "type", 1)),
                        textOf ("contentType"), textOf ("description"), "0", "0",
                        textOf ("sourceFileSize"), textOf ("previewFileSize") };
        node.sourceFileSize = textOf ("sourceFileSize").getDoubleValue();
        openFontNodes.push_back (std::move (node));
        return;
    }

    const auto text = GetAttributeValue (0).substring (0, CatalogLimits::lettersOfText);

    if (text.isEmpty())
        return;

    const auto owner = openFontNodes.empty() ? catalog.product.id + catalog.volume.name : openFontNodes.back().id();
    lettersRepeated += same (tag, "name") ? (std::size_t) owner.length() : 0;    // each is stored with that

    // The lists of the whole volume come before the check for an open node, as they need none; the
    // branches behind it use the top of the stack.
    if (same (tag, "name") && same (parentTag, "volumeAdditionalFiles"))
        catalog.additionalFiles.add (text);
    else if (same (tag, "name") && same (parentTag, "RelatedVolumes"))
        catalog.relatedVolumes.add (text);
    else if (openFontNodes.empty())
        return;
    else if (same (tag, "name") && same (parentTag, "additionalfilenames"))
    {
        // All items with this id get them, and there can be thousands.
        if (openFontNodes.back().additionalFiles.size() < int (CatalogLimits::filesOfItem))
            openFontNodes.back().additionalFiles.add (text);
    }
    else if (same (tag, "keywords"))
        CatalogLimits::addKeywords (openFontNodes.back().keywords, text);
    else if (same (tag, "key"))
        CatalogLimits::addKeywords (openFontNodes.back().keywords, text + ",");
}

void XMLReader::closeFontElement (const String& tag)
{
    if ((same (tag, "content") || same (tag, "folder")) && ! openFontNodes.empty())
    {
        // The node has to be off the stack before its parent is looked for: from here on back() is
        // the parent, and an empty stack means that the node lies directly in the volume.
        auto node = std::move (openFontNodes.back());
        openFontNodes.pop_back();

        if (! openFontNodes.empty())
            openFontNodes.back().values.set (hasChildItems, "1");

        const auto folder = openFontNodes.empty() ? catalog.volume.name : openFontNodes.back().id();
        lettersRepeated += (std::size_t) folder.length();
        catalog.folderContents.emplace_back (folder, node.id());
        catalog.items.push_back (std::move (node));
    }
    else if (same (tag, "volume"))
    {
        catalog.categories = { category };
        // These two links complete the chain from the root to the product, to the volume, and to
        // the nodes that were stored with the volume's name as their folder.
        catalog.folderContents.emplace_back (treeRoot, catalog.product.id);
        catalog.folderContents.emplace_back (catalog.product.id, catalog.volume.name);

        // This waits for the end of the volume, when all lists are complete. A single additional
        // file of the volume marks all items.
        for (auto& node : catalog.items)
            if (! node.additionalFiles.isEmpty() || ! catalog.additionalFiles.isEmpty())
                node.values.set (hasMoreItems, "1");
    }
}
