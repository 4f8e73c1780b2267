/*
 * Turns an XML description into the files of a disc, a package or a collection, with the root's
 * tag deciding which. The way leads from make through visit, which walks down the tree and gathers
 * words, media and font, to makeContent, which writes the outputs of one content. Thumbnails,
 * layers and archives collect parts from many contents, so they are written only after the walk.
 * Everything goes to the current folder, which makePackages changes for a while. Whatever fails is
 * thrown as a runtime_error.
 */
#include <makemedia/Description.h>
#include <makemedia/Library.h>
#include <makemedia/Outputs.h>
#include <makemedia/Package.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::String;
using juce::XmlElement;

// These steer the making and don't belong in a catalog, so they are removed there. The walk passes
// them over too, except for "beside", which can hold contents.
static const juce::StringArray ownElements { "media", "scene", "score", "letters", "font", "beside", "entry", "Composite_Filters" };

// Deletes first and then goes into what is left, so the iterator never stands on a deleted child.
static void removeOwnElements (XmlElement& element)
{
    for (auto& name : ownElements)
        element.deleteAllChildElementsWithTagName (name);

    for (auto* child : element.getChildIterator())
        removeOwnElements (*child);
}

// A description can come from somebody else: whatever it names lies in the folder that is made.
static File placeIn (const File& folder, const String& name)
{
    // An empty File is the answer for a name that has no place in the folder.
    if (const auto place = ForeignName (name, ForeignName::path).in (folder); place != File())
        return place;

    throw std::runtime_error (("a file can't be called \"" + name + "\"").toStdString());
}

// Puts the item's words into the output's name: with the id Lake, "{id}.png" becomes "Lake.png". A
// brace that is left over means an unknown word, and it is better to stop than to write a file
// with such a name.
static String fileName (const XmlElement& output, const Item& item)
{
    auto name = output.getStringAttribute ("file");

    for (auto& [word, text] : item.words)
        name = name.replace ("{" + word + "}", text);

    if (name.isEmpty() || name.containsChar ('{'))
        throw std::runtime_error (("no file name: "
                                   + output.toString (XmlElement::TextFormat().singleLine().withoutHeader())).toStdString());

    return name;
}

Description::Description (const juce::File& description) : text (description)
{
    juce::XmlDocument document (text);

    if (auto parsed = document.getDocumentElement())
        root = *parsed;
    else
        throw std::runtime_error (document.getLastParseError().toStdString());
}

void Description::make (const juce::File& target, const String& discName)
{
    // Set before anything else, since all the names below are placed in it.
    folder = target;

    if (root.hasTagName ("library"))
        makeCollection (discName);
    else if (root.hasTagName ("presets"))
    {
        // The results aren't needed: placeIn throws for a name that leads elsewhere, and this has
        // to happen before the library writes its first file.
        for (const auto* preset : root.getChildIterator())
            for (const auto* name : { "name", "preset" })
                if (preset->hasAttribute (name))
                    placeIn (folder, preset->getStringAttribute (name));

        Library::make (root, folder);
    }
    else if (root.hasTagName ("browser"))
        makePackage (root);
    else if (root.hasTagName ("disc"))
    {
        // A further disc has no contents of its own. It takes the description of its volume, which
        // lies beside this one, and writes only the outputs marked with this disc's name. As visit
        // is called directly, no catalog is made.
        const Description volume (placeIn (text.getParentDirectory(), root.getStringAttribute ("volume") + ".xml"));
        furtherDisc = discName;
        visit (volume.root, {}, nullptr, true);
    }
    else if (root.hasTagName ("packages"))
        makePackages();
    else
        makeVolume (root, discName);

    // Last, because the files for the archives come from all the contents.
    packArchives();
}

void Description::packArchives()
{
    for (const auto& [archive, files] : archives)
    {
        juce::ZipFile::Builder zip;

        // The builder takes over the stream, hence the release. Entries have the bare file name,
        // without folders.
        for (const auto& file : files)
            zip.addEntry (file.createInputStream().release(), 9, file.getFileName(), {});    // the same in every build

        juce::MemoryOutputStream packed;

        if (! zip.writeToStream (packed, nullptr))
            throw std::runtime_error ((archive.getFileName() + " can't be packed").toStdString());

        writeFile (archive, packed.getMemoryBlock());

        // The single files go only after the archive has been written.
        for (const auto& file : files)
            file.deleteFile();
    }
}

void Description::makePackage (const XmlElement& element)
{
    // Placed before any work is done, so a bad name stops the package early.
    const auto package = placeIn (folder, element.getStringAttribute ("package"));
    makeVolume (element, {});
    // The catalog is a cleaned copy; the element itself is still needed whole by writePackage.
    auto catalog = element;
    removeOwnElements (catalog);
    catalog.removeAttribute ("package");
    writePackage (catalog, element, folder, package.getRelativePathFrom (folder));
}

// Each member is a package of its own, and a source of the one around them.
void Description::makePackages()
{
    // All writing goes through the member variable folder, so it is redirected for each package
    // and put back for the cover.
    const auto whole = folder;
    auto cover = root;
    cover.deleteAllChildElementsWithTagName ("browser");

    for (const auto* member : root.getChildWithTagNameIterator ("browser"))
    {
        folder = whole.getChildFile ("Member");
        const auto name = member->getStringAttribute ("package");

        if (! folder.createDirectory() || ! whole.getChildFile ("Sources").createDirectory())
            throw std::runtime_error ("can't make " + folder.getFullPathName().toStdString());

        makePackage (*member);

        // By now makePackage has placed the same name with placeIn, so it can be used here as it
        // is.
        if (! folder.getChildFile (name).moveFileTo (whole.getChildFile ("Sources/" + name)))
            throw std::runtime_error ("can't move " + name.toStdString());
    }

    folder = whole;
    // The cover comes last, when its sources are in place.
    makePackage (cover);
}

void Description::makeVolume (const XmlElement& element, const String& discId)
{
    // A collection makes several volumes with one Description, so counting and collecting start
    // anew for each. The archives are left alone, as they are packed once at the very end.
    numContents = 0;
    packs.clear();
    patches.clear();
    visit (element, {}, nullptr, true);

    for (auto& [name, pack] : packs)
        writeFile (placeIn (folder, name), pack.data());

    for (auto& [name, patch] : patches)
        writeFile (placeIn (folder, name), patch.data());

    if (element.hasTagName ("product"))
        writeCatalog (element, discId);
}

// Makes each product that has a volume, and lists them all in one document. The list keeps the
// root's attributes but none of its children.
void Description::makeCollection (const String& discName)
{
    auto list = root;
    list.deleteAllChildElements();

    for (auto* product : root.getChildWithTagNameIterator ("product"))
        if (auto* volume = product->getChildByName ("volume"))
        {
            makeVolume (*product, volume->getStringAttribute ("preview_discid"));
            auto* entry = list.createNewChildElement ("volume");
            entry->setAttribute ("version", product->getStringAttribute ("version"));

            // Copied after the product's version, so a volume's attribute of the same name would
            // win.
            for (int i = 0; i < volume->getNumAttributes(); ++i)
                entry->setAttribute (volume->getAttributeName (i), volume->getAttributeValue (i));
        }

    writeDocument (list, "Korvane3/" + discName + ".xml");
}

// The words are passed by value, so each branch adds its own without changing those of its
// siblings. Below a product with the id P and a volume with the id V, "{product}" gives P and
// "{volume}" gives V.
void Description::visit (const XmlElement& element, Words words, const XmlElement* media, bool listed)
{
    words[element.getTagName()] = element.getStringAttribute ("id");

    if (element.hasAttribute ("VID"))    // as a package names it
        words["volume"] = element.getStringAttribute ("VID");

    // Once false, it stays so for everything below.
    listed = listed && ! element.hasTagName ("beside");

    // The nearest media element counts, and replaces the one from further up as a whole.
    if (auto* own = element.getChildByName ("media"))
        media = own;

    if (const auto* described = element.getChildByName ("font"))
    {
        // Only checks the name before the font is written. The font is kept in a member and so
        // also serves the contents that follow, until another one is described.
        placeIn (folder, described->getStringAttribute ("name"));
        font.emplace (*described, folder).write();
    }

    if (element.hasTagName ("content"))
        makeContent (element, words, media, listed);

    for (auto* child : element.getChildIterator())
        if (! ownElements.contains (child->getTagName()) || child->hasTagName ("beside"))
            visit (*child, words, media, listed);
}

void Description::makeContent (const XmlElement& element, const Words& words, const XmlElement* media, bool listed)
{
    if (element.compareAttribute ("folderoption", "yes"))    // shares the place of the next content
        return;

    Item item;
    // Counted before it is known whether anything is made, so a content without outputs still
    // takes its place. The first one gets 1.
    item.index = listed ? ++numContents : element.getIntAttribute ("content_index");    // a variant has the place of its original
    item.attributes = element;
    item.words = words;

    const auto id = element.getStringAttribute ("id");
    item.words["id"] = id;
    // With an underscore in the id, the last six characters go: "Forest_12345" gives "Forest".
    item.words["stem"] = id.containsChar ('_') ? id.dropLastCharacters (6) : id;

    try
    {
        if (auto* scene = element.getChildByName ("scene"))
            item.scene = std::make_unique<scenery::Scene> (*scene);

        if (auto* score = element.getChildByName ("score"))
            item.score = std::make_unique<Score> (*score);

        if (auto* letters = element.getChildByName ("letters"))
            item.letters = std::make_unique<Letters> (*letters, font ? &*font : nullptr);

        if (media == nullptr || (item.scene == nullptr && item.score == nullptr && item.letters == nullptr))
            return;

        for (auto* output : media->getChildIterator())
        {
            const auto name = fileName (*output, item);

            // Usually this leaves the outputs without a disc; when a further disc is made, only
            // those that name it.
            if (output->getStringAttribute ("disc") != furtherDisc)
                continue;

            // Only put into the pack here, at the item's index; makeVolume writes the pack when
            // all are in.
            if (output->hasTagName ("thumbnail"))
                packs[name].set (item.index, encodePicture (*output, item, true));
            else if (output->hasTagName ("layers"))
            {
                // The document is a file for a moment only: the patch takes it in, and then it is
                // deleted.
                const auto document = placeIn (folder, item.words["stem"] + ".qdf");
                writeOutput (*output, item, document);
                patches[name].add (document);
                document.deleteFile();
            }
            else
                writeOutput (*output, item, placeIn (folder, name));

            if (const auto archive = output->getStringAttribute ("archive"); archive.isNotEmpty())
            {
                const auto file = placeIn (folder, name);
                // The archive lies in the same folder as the file. Outputs that name the same
                // place end up in one archive.
                archives[placeIn (file.getParentDirectory(), archive)].push_back (file);
            }
        }
    }
    catch (const std::exception& error)
    {
        // Puts the content's id in front, since the messages from below don't say where they come
        // from.
        throw std::runtime_error ((id + ": " + error.what()).toStdString());
    }
}

void Description::writeCatalog (const XmlElement& product, const String& discId)
{
    auto catalog = product;
    auto* volume = catalog.getChildByName ("volume");

    // The files are named after the disc, so a description for another one is refused before
    // anything is written.
    if (volume == nullptr || volume->getStringAttribute ("preview_discid") != discId)
        throw std::runtime_error (("the volume's preview_discid isn't the disc's name, " + discId).toStdString());

    const auto name = volume->getStringAttribute ("preview_install_dir") + "/" + discId;

    // Written before the cleaning, which deletes this very element from the copy.
    if (const auto* filters = volume->getChildByName ("Composite_Filters"))
        writeDocument (*filters, name + "_Filter.xml");

    removeOwnElements (catalog);
    writeDocument (catalog, name + ".xml");
}

void Description::writeDocument (const XmlElement& document, const String& name)
{
    // The whole text is made in memory first, so that writeFile gets it in one piece.
    juce::MemoryOutputStream text;
    document.writeTo (text, XmlElement::TextFormat());
    writeFile (placeIn (folder, name), text.getMemoryBlock());
}
