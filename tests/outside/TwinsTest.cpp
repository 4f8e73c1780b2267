// What two makers call alike: the user has bought something, and then gets a disc or a package of a stranger's that uses its names. The
// bought one is offered as before, with its own files, and also when the other has gone. A new pair is a new row.
#include <fuzz/Inputs.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/CatalogPatch.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/TrueTypeFonts.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/type/FontLists.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/QFFileReader.h>
#include <roads/Roads.h>

using juce::File;
using juce::String;

namespace
{
    // The names by which one maker's goods are told from another's. In those of a demo, "?" stands
    // where there is nothing to look for: replace() leaves the text as it is then.
    struct Names
    {
        Bytes key;    // of the disc, or the package
        Bytes volume, items, textures;
    };

    // Pointers to the fields, so that a row of the tables below can say which names two makers
    // share, and renamed() can go through them in a chosen order.
    constexpr auto key = &Names::key, volume = &Names::volume, items = &Names::items, textures = &Names::textures;

    // The order counts: install() takes everything from "opened" on for a package that is opened
    // as a document, and what comes before it for a disc.
    enum Way { fromDisc, fromWeb, opened, withoutFilters };

    // Demo content, and what it is called there
    struct Kind
    {
        // Relative to the folder that holds getDemoDiscs().
        const char* path;
        Names names;
        Way way = fromDisc;
    };

    // Two of these use the path and names of another one and differ in the way alone: loopsOnWeb
    // installs its previews as ones on the web, and plainTemplates leaves out "filter.xml". So
    // they have to stand behind those they copy from.
    const Kind loops { "Volumes/DEMO_SWP_D01", { "DEMO_SWP_D01", "Swoopets Demo", "DB01", "?" } },
        loopsOnWeb { loops.path, loops.names, fromWeb },
        grain { "Volumes/DEMO_GBK_D01", { "DEMO_GBK_D01", "Grainbench Demo", "GB01", "demo-" } },
        layers { "Volumes/DEMO_CVN_D01", { "DEMO_CVN_D01", "Chapelvine Demo", "CV01", "?" } },
        fonts { "Volumes/DEMO_TZF_D01", { "DEMO_TZF_D01", "Tz Fonts Demo", "TF01", "?" } },
        download { "Packages/Paper Lanterns.tzd", { "Paper Lanterns", "?", "DL01", "?" }, opened },
        fontDownload { "Samples/Font/Harbour.tzd", { "?", "Harbour", "DL09", "?" }, opened },
        templates { "Samples/Templates/Lantern Titles.tzproject", { "Lantern Titles", "Lantern Titles 1", "LT01", "?" }, opened },
        plainTemplates { templates.path, templates.names, withoutFilters };

    // What the user says to a window that warns him. A careful one declines, an agreeing one says
    // yes to that too.
    enum Answer { careful, agreeing };

    // One row of the first test. The stranger's gets the bought one's value for each name in
    // "shared" and keeps its own for the others. The answer holds only while the stranger's is
    // installed.
    struct Twins
    {
        const char* what;
        Kind bought, strangers;
        std::vector<Bytes Names::*> shared;
        Answer answer = careful;
    };

    // With { volume, items } in the second row, for example, the stranger's disc is "Freebie 12",
    // but its volume is "Golden Fields 12" and its items begin with "BT12", as the bought ones do.
    const Twins twins[]
    {
        { "previews of the same disc",      loops,          loops,          { key, volume, items } },
        { "previews in another pressing",   loops,          loops,          { volume, items }, agreeing },
        { "layers in another pressing",     layers,         layers,         { volume, items }, agreeing },
        { "previews that play on the web",  loops,          loopsOnWeb,     { key } },
        { "ids of textures",                grain,          grain,          { textures } },
        { "looks of fonts",                 fonts,          fontDownload,   { volume, items } },
        { "files of downloads",             download,       download,       { key } },
        { "templates with filters",         templates,      templates,      { key, volume, items } },
        { "templates without filters",      plainTemplates, plainTemplates, { key, volume, items } }
    };

    // How a stranger's name can differ from a bought one, which a person or a drive takes for the same.
    Bytes inSmall (const Bytes& name)        { return String::fromUTF8 (name.c_str()).toLowerCase().toStdString(); }
    // "Golden Fields 42" becomes "Golden: Fields 42". The name must have a space, or insert()
    // throws; volumes and keys from namesOfTwo() have one.
    Bytes withSign (const Bytes& name)       { return Bytes (name).insert (name.find (' '), ":"); }
    // "Harvest 45" becomes "Harvest 45.", and Windows drops a dot at the end of a folder's name.
    Bytes withDot (const Bytes& name)        { return name + "."; }

    // One row of the second test. Only the field in "name" comes close to the bought one's, by
    // what "changed" makes of it; the other three are the stranger's own.
    const struct
    {
        const char* what;
        Kind bought, strangers;
        Bytes Names::* name;
        Bytes (*changed) (const Bytes&);
    }
    nearTwins[]
    {
        { "discs",                                loops,        loops,        key,    inSmall },
        { "volumes of different lines",           loops,        layers,       volume, withSign },
        { "a volume from the web",                loops,        loopsOnWeb,   volume, withDot },
        { "a disc, then templates",               loops,        templates,    key,    inSmall },
        { "templates without filters, then a disc", plainTemplates, loops,    key,    withDot },
        { "templates",                            templates,    templates,    volume, withSign },
        { "downloads",                            download,     download,     key,    withDot },
        { "fonts on a disc, then downloaded",     fonts,        fontDownload, volume, inSmall },
        { "a font that was downloaded, then a disc", fontDownload, loops,     volume, withDot }
    };

    //---- Discs and packages

    void replace (Bytes& text, const Bytes& from, const Bytes& to)
    {
        // The search goes on behind what was put in, so it also ends when the new text contains
        // the old one.
        for (auto at = from == "?" ? Bytes::npos : text.find (from); at != Bytes::npos; at = text.find (from, at + to.size()))
            text.replace (at, from.size(), to);
    }

    // Works in two passes: each old name first becomes a single byte from 1 to 4, and then each
    // byte the new name. So no new name is searched for old ones. The text must not have such
    // bytes itself, as they would be turned into names too.
    Bytes renamed (Bytes text, const Names& from, const Names& to)
    {
        int mark = 1;

        // "Lantern Titles 1" contains the key "Lantern Titles". If the key came first, the volume
        // would end as "Harvest 18 1" instead of "Golden Fields 18".
        for (const auto part : { volume, key, items, textures })    // the longest first
            replace (text, from.*part, Bytes (1, char (mark++)));

        // Backwards, as the mark is 5 now and counts down: 4 for the textures, 1 for the volume.
        // It was also counted for a "?", so the numbers fit in any case.
        for (const auto part : { textures, items, key, volume })
            replace (text, Bytes (1, char (--mark)), to.*part);

        return text;
    }

    // Its media differ from everybody else's.
    Bytes signedBy (const Bytes& maker, const Bytes& contents, const String& name, const Names& from, const Names& to)
    {
        // Only the names change in these. Text behind the last element would make the XML invalid.
        if (name.endsWithIgnoreCase (".xml") || name.endsWithIgnoreCase (".prproj"))
            return renamed (contents, from, to);

        // The functions below work on files and go by the extension, so the contents are written
        // to one that keeps only this of the name, like "x.pth".
        const auto file = test::temporaryFolder().getChildFile ("x" + name.fromLastOccurrenceOf (".", true, false));
        asFile (contents, file);

        // These carry their maker in their own description, so nothing is put behind their end.
        if (file.hasFileExtension ("tztexture;tzfont;myfont"))
        {
            PresetUtilities::ChangeInfo (file, [&] (auto& info)
            {
                info.setAttribute ("description", maker.c_str());
                // An id with "demo-" gets "bought15-" in its place. When the makers share that
                // name, two different files have the same id.
                info.setAttribute ("UniqueID", renamed (info.getStringAttribute ("UniqueID").toStdString(), from, to).c_str());
            });

            return bytesOf (file);
        }

        // "bought" adds 6 bytes and "a stranger's" 12, so the same demo movie has another size
        // from each maker. This is how sizeOf() tells whose file is there.
        if (! file.hasFileExtension ("pth"))
            return contents + maker;

        // A patch is unpacked, so that each layer in it is signed and renamed, and then packed
        // again into the same file.
        const auto unpacked = file.getSiblingFile ("layers");
        KvApplyPatch::ExtractPatch (file, { {}, {}, unpacked, {} });

        for (auto& layer : unpacked.findChildFiles (File::findFiles, false))
        {
            // Has to come before the move: the File keeps the old path, and appending to it
            // afterwards would create a second file there.
            layer.appendText (maker.c_str());
            layer.moveFileTo (layer.getSiblingFile (renamed (layer.getFileName().toStdString(), from, to).c_str()));
        }

        KvApplyPatch::CreatePatch (file, { {}, {}, unpacked, {} });
        return bytesOf (file);
    }

    // Copies a demo disc to a folder that is named by the key, with names changed in paths and
    // contents. install() finds the disc again by the name of this folder.
    File makeDisc (const Kind& kind, const Names& names, const Bytes& maker)
    {
        const auto demo = getDemoDiscs().getSiblingFile (kind.path), disc = test::temporaryFolder().getChildFile (names.key.c_str());

        for (const auto& file : demo.findChildFiles (File::findFiles, true))
        {
            const auto path = file.getRelativePathFrom (demo);
            asFile (signedBy (maker, bytesOf (file), path, kind.names, names),
                    disc.getChildFile (renamed (path.toStdString(), kind.names, names).c_str()));
        }

        return disc;
    }

    // Writes a demo package anew, entry by entry, each one signed and renamed. The file is named
    // by the key, so two makers who share it have packages of the same name.
    File makePackage (const Kind& kind, const Names& names, const Bytes& maker)
    {
        const auto demo = getDemoDiscs().getSiblingFile (kind.path);
        const auto package = test::temporaryFolder().getChildFile (names.key.c_str() + demo.getFileExtension());
        QFFileReader reader;
        QFFFileWriter writer;
        // A list, because its strings stay where they are while it grows, and the streams given to
        // the writer only point to them.
        std::list<Bytes> contents;    // until they are written
        reader.LoadFile (demo.getFullPathName());
        writer.LoadUserData ({}, package.getFullPathName(), gPresetProductID, reader.GetTzDownloadType(), qffpassword);

        for (const auto& entry : reader.getContentDescription())
        {
            // Only what follows the last backslash goes on into the new package.
            const auto name = entry.name.fromLastOccurrenceOf ("\\", false, false);
            const auto place = reader.Describe (name, entry.contentType);

            // Leaving out the filters here is all that makes plainTemplates differ from templates.
            if (! place || (kind.way == withoutFilters && name == "filter.xml"))
                continue;

            juce::MemoryOutputStream data;
            data << *std::make_unique<EntryStream> (*place);
            const auto& written = contents.emplace_back (signedBy (maker, bytesOf (data), name, kind.names, names));
            // The "false" means that the stream makes no copy of the bytes.
            writer.AddData (std::make_unique<juce::MemoryInputStream> (written.data(), written.size(), false),
                            renamed (name.toStdString(), kind.names, names).c_str(), entry.contentType);
        }

        writer.WriteFile();
        return package;
    }

    //---- The user

    // Goes through all windows, and says yes; or no to what may harm what he has.
    struct User : juce::Timer
    {
        // The test itself waits while a modal window is open. Timers still run on the message
        // thread then, so the clicks come from here.
        User()    { startTimer (1); }

        void timerCallback() override
        {
            auto* window = juce::Component::getCurrentlyModalComponent();

            // A click takes effect later, so the same window may still be there at the next tick.
            // It gets 100 ms before anything is clicked again.
            if (window == nullptr || ! window->isShowing() || juce::Time::getMillisecondCounter() - clickedAt < 100)
                return;

            // The first component with a description counts as the text of the window. Without
            // one, nothing is taken for a warning.
            const auto* text = test::findComponent (*window, [] (auto& c) { return c.getDescription().isNotEmpty(); });
            const auto warns = [=] (auto* words) { return text != nullptr && text->getDescription().contains (words); };
            const bool isHarmful = warns ("already") || warns ("another") || warns ("replace") || warns ("external source");
            // The first word that has a button wins, wherever the button is. With "OK" and
            // "Cancel" the careful user takes "Cancel"; "OK" is for windows that have nothing
            // else.
            const juce::StringArray no { "No", "Cancel", "OK" };
            const juce::StringArray yes { "I Agree", "Yes", "OK", "Continue", "Copy", "Next", "Install", "Done" };

            for (const auto& wanted : answer == careful && isHarmful ? no : yes)
                if (auto* found = test::findComponent (*window, [&] (auto& c)
                    {
                        const auto* button = dynamic_cast<juce::Button*> (&c);
                        // A button that is switched on is passed over. Otherwise an "I Agree" that
                        // is ticked would be unticked at the next turn, and "Next" would not be
                        // reached.
                        return button != nullptr && button->isShowing() && button->isEnabled() && button->getButtonText() == wanted
                            && ! button->getToggleState();
                    }))
                {
                    clickedAt = juce::Time::getMillisecondCounter();
                    return static_cast<juce::Button*> (found)->triggerClick();
                }
        }

        Answer answer = agreeing;
        juce::uint32 clickedAt = 0;
    };

    // Brings in one maker's goods as a user would, by opening a package or putting in a disc, and
    // returns when that is done. The User has to exist by then, to answer the windows.
    void install (const Kind& kind, const Names& names, const Bytes& maker)
    {
        if (kind.way >= opened)
            return OpenedDocument::open (makePackage (kind, names, maker).getFullPathName());

        // A link among the volumes makes the folder look like a disc in a drive.
        const auto disc = makeDisc (kind, names, maker), drive = desktop::Folders::volumeRoots()[0].getChildFile (disc.getFileName());
        disc.createSymbolicLink (drive, true);

        // Other discs may be found as well; only the one whose id is the name of the folder is
        // installed.
        for (const auto& found : KvAutomaticInstall::installFromDisc())
            if (found.previewDiscId == disc.getFileName())
                InstallProduct (found, kind.way == fromWeb ? kPreviewsOnWeb : kPreviewsInstalled);

        // The disc is taken out again, so offered() can't count files that are only there. The
        // link goes before the folder it leads to.
        drive.deleteFile();
        disc.deleteRecursively();
    }

    // What there is to uninstall. All but these go.
    std::set<String> uninstall (const std::optional<std::set<String>>& kept = {})
    {
        std::set<String> all;
        // The name is noted in any case, and a second one of the same name is skipped. Without
        // "kept" nothing is to go, and the call only makes a list.
        const auto isToGo = [&] (const String& name) { return all.insert (name).second && kept && ! kept->contains (name); };

        for (const auto kind : { kTzDownloads, kPlugIns })
        {
            KvUninstallListModel list (kind);

            for (auto* row : list.getRows())
                row->expanded = true;

            // The rows are asked for again, now that all those above are expanded.
            for (const auto* row : list.getRows())
                if (! row->isCategory && isToGo (row->getPackageName()))
                    list.tick (*row, true);

            if (! list.getTicked().empty())
                kind == kPlugIns ? list.DeletePlugIns() : list.DeleteFromKorvane (true);
        }

        // The id is part of the name, so "Harvest 12, Golden Fields 12" and "Freebie 12, Golden
        // Fields 12" are two entries, though the volume is called the same.
        for (const auto& volume : MyProductsDB::getMyProducts())
            if (! volume.isDownloaded && isToGo (volume.previewDiscId + ", " + volume.volumeName))
                giveUpProduct (volume.volumeName, volume.version, true);

        // Names what was there at the start, including what has just been removed.
        return all;
    }

    //---- What the program offers

    using Offer = std::set<String>;

    // Those of two makers have different sizes.
    String sizeOf (const File& file)    { return file.existsAsFile() ? String (file.getSize()) + " bytes" : String ("nothing"); }

    // Makes a line of each item with the size of its movie, or "nothing" if that is missing. If a
    // stranger's movie takes the place of a bought one, the line changes, and without() shows it.
    void add (KvBatchItems* items, const String& where, Offer& offer)
    {
        // The offer is a set, in which two equal lines become one, so doubles have to be noticed
        // here.
        std::set<String> ids;

        for (auto* item : *items)
        {
            const auto& data = *item->productData;
            offer.insert (where + data.getItemID() + " plays " + sizeOf (findPreview (*item).movie));
            EXPECT_TRUE (ids.insert (data.getItemID()).second || ! where.startsWith ("Golden Fields"))    // packs were added to others
                << where << data.getItemID() << " is there twice";
        }
    }

    // Everything the program shows or has in its catalog, as lines of text: downloads, files, the
    // items of each volume, and textures. Two such sets, taken before and after a step, tell what
    // the step changed.
    Offer offered()
    {
        Offer offer;
        add (KorvaneDB::GetTzDownloadedContents (KorvaneDB::contentTypes).get(), "Downloads/", offer);

        // The user has a link there to a folder that holds the same link. Forty times behind it a file is only sometimes found.
        for (const auto& file : File (Utilities::getDefaultKorvane3CatalogPath()).findChildFiles (File::findFiles, true, "*",
                                                                                                  File::FollowSymlinks::no))
            if (! file.getFullPathName().contains ("UpdatesXML"))
                offer.insert (file.getFileName() + " has " + sizeOf (file));

        for (const auto type : { kSwoopets, kGrainbench, kChapelvine, kTzFonts })
            for (const auto& volume : KvDataModel::getInstance()->getVolumeList (type))
                if (volume.productInfo > 0)
                {
                    const auto& [name, version] = std::pair (volume.volumeName, volume.version);
                    // Fonts, lines with a library browser and the remaining lines each get their
                    // items from a different source.
                    auto items = type == kTzFonts ? FontLists::ofVolume (name, version)
                               : ProductLine::of (type).browse.libraryBrowser ? NewKorvaneDB::GetContents (type, name, version)
                                                                              : KorvaneDB::getContents (type, name, version);
                    // Must come before add(), which looks for the movies of these items.
                    KvFacadeFactory::getInstance()->getFacadeByType (type)->UpdatePreviewInstallPathOnVolume (name, version, *items);
                    add (items.get(), name + "/", offer);
                }

        // The file is looked up by its id and not taken from the path. If two files have the same
        // id, the line shows which of them the program would use.
        for (auto& library = K4LibraryManager::textures(); const auto& path : library.GetAllItems())
            if (const auto id = library.GetUniqueIdForFile (path); id.isNotEmpty())
                offer.insert ("Texture " + id + " has " + sizeOf (File (library.GetFileWithUniqueId (id))));

        return offer;
    }

    // What is in "all" but not in "some". So without (before, now) is what is new, and without
    // (now, before) is what is gone.
    Offer without (const Offer& some, Offer all)
    {
        std::erase_if (all, [&] (auto& one) { return some.contains (one); });
        return all;
    }
}

struct NamesOfTwo : Roads
{
    static std::pair<Names, Names> namesOfTwo (int row)
    {
        // The number keeps the rows apart, so that nothing left from one is taken for a name of
        // the next.
        const auto number = std::to_string (row);
        return { { "Harvest " + number, "Golden Fields " + number, "BT" + number, "bought" + number + "-" },
                 { "Freebie " + number, "Free Stuff " + number, "ST" + number, "free" + number + "-" } };
    }
};

TEST_F (NamesOfTwo, AreWhoseTheyWereFirst)
{
    User user;
    // The rows are 11 to 19 here and 41 to 49 in the next test. As all have two digits, no "BT1"
    // is the beginning of a "BT11".
    int row = 10;

    for (const auto& [what, bought, strangers, shared, answer] : twins)
    {
        SCOPED_TRACE (what);
        auto [own, others] = namesOfTwo (++row);

        for (const auto name : shared)
            others.*name = own.*name;

        const auto before = offered();
        // Without an argument this removes nothing. The list is needed at the end, to clean up.
        const auto installedBefore = uninstall();
        user.answer = agreeing;
        install (bought, own, "bought");
        const auto installed = uninstall();
        const auto offer = without (before, offered());
        // With an empty offer the checks below would pass without having compared anything.
        EXPECT_FALSE (offer.empty());

        user.answer = answer;
        install (strangers, others, "a stranger's");
        // Who agreed to a replacement may see the stranger's files for now. The bought ones have
        // to be back once the stranger's is gone, which is checked for both answers.
        EXPECT_TRUE (answer == agreeing || without (offered(), offer).empty()) << "while both are installed";
        user.answer = agreeing;
        // Removes what has come since the bought one, which is the stranger's.
        uninstall (installed);
        EXPECT_EQ (without (offered(), offer), Offer());
        uninstall (installedBefore);
    }
}

// So it doesn't matter which of them the program compares in which way.
TEST_F (NamesOfTwo, AreNeverNearlyTheSame)
{
    User user;
    int row = 40;

    for (const auto& [what, bought, strangers, name, changed] : nearTwins)
    {
        SCOPED_TRACE (what);
        auto [own, others] = namesOfTwo (++row);
        // For the first row "Harvest 41" becomes "harvest 41".
        others.*name = changed (own.*name);

        const auto installedBefore = uninstall();
        install (bought, own, "bought");
        const auto installed = uninstall();
        const auto offer = offered();
        EXPECT_GT (installed.size(), installedBefore.size());

        install (strangers, others, "a stranger's");
        // The user agrees to everything here, so it is up to the program to keep the stranger's
        // out: no new name may be in the list.
        EXPECT_EQ (uninstall(), installed);
        const auto offeredNow = offered();
        // Compared in both directions, as a changed file shows up as one line gone and one new.
        EXPECT_EQ (without (offeredNow, offer), Offer()) << "gone";
        EXPECT_EQ (without (offer, offeredNow), Offer()) << "new";
        uninstall (installedBefore);
    }
}

// Texts find their font by these names alone.
TEST_F (NamesOfTwo, AreWhoseTheyWereWhenTheFirstOneComesAgain)
{
    const auto folder = test::temporaryFolder();
    const juce::StringArray packages { "Harvest.tzd", "Freebie.tzd" };
    // Both packages bring the same font of the same volume, so only the package tells whose it is.
    const auto font = TzDPreferenceParser::read ("<browser><content id='BT01' displayname='Golden Sans' contentType='ttf' type2='Tz Fonts' "
                                                 "VID='Golden Fields' Version='1'/></browser>");

    // The first package comes again after the second. It must still be the one the font is found
    // in, and not be put behind the other.
    for (const auto& package : { packages[0], packages[1], packages[0] })
        EXPECT_TRUE (KorvaneDB::InstallDownloadedContent ({ .contents = font, .package = folder.getChildFile (package) }));

    const auto found = KorvaneDB::findTrueTypeFont ("Golden Sans", "Golden Fields");
    ASSERT_TRUE (found);
    // The folder has the name of the package without its extension.
    EXPECT_EQ (found->sourceFolder, folder.getChildFile ("Harvest").getFullPathName());
    EXPECT_TRUE (KorvaneDB::UnInstallDownloadedContents (packages));
}
