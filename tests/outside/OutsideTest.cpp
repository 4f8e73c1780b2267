// Every entry by which a stranger's name gets in, with the names that did harm: whatever the program does with the item, the user's files
// stay as they are. A new entry is a new row.
#include <outside/WholeInstall.h>
#include <fuzz/Inputs.h>
#include <korvane3/batch/RenderItems.h>
#include <korvane3/batch/SourceFinder.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <korvane3/catalog/patches/PatchUnpacking.h>
#include <korvane3/catalog/restore/ForgottenVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/transitions/KvSlidewispsProductData.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <motionstage/scene/Project.h>
#include <platform/desktop/Discs.h>
#include <platform/media/Movie.h>
#include <roads/Roads.h>
#include <testkit/Dialogs.h>
#include <testkit/Signing.h>
#include <regex>

using juce::File;
using juce::String;

// Home itself, a hidden file in it, the folder above, a way through the working directory, plain
// names, a line feed written as an XML reference, and the volume that the user has bought. Each
// entry below is tried with each of these.
static const Bytes harmfulNames[]
{
    "~", "~/.bashrc", "..", "../thesis.odt", "/proc/self/cwd/thesis.odt", "thesis.odt", "Holiday", "Linked", "x&#10;thesis.odt",
    "UpdatesXML", UsersHome::boughtVolume
};

namespace
{
    using Change = std::function<void (WholeInstall&, const Bytes& name)>;

    // The value of these attributes, wherever they stand.
    Change attribute (const char* names)
    {
        // The blank before the name is part of the match, so "file" doesn't change "previewfile".
        // With "file" and "~", the text file='a.mov' becomes file="~". Several names are given
        // with bars between them, as alternatives of the expression.
        return [=] (WholeInstall& install, const Bytes& value)
        {
            // The expression is built once for the whole loop. $1 puts back the blank, the name
            // and the equals sign, and the value then gets double quotes, whichever it had before.
            for (const std::regex wanted ("(\\s(?:" + Bytes (names) + ")=)(\"[^\"]*\"|'[^']*')"); auto& [name, contents] : install.files)
                if (name.ends_with (".xml"))
                    contents = std::regex_replace (contents, wanted, "$1\"" + value + "\"");
        };
    }

    Change everywhere (const Bytes& told)
    {
        // Changes the name wherever renameEverywhere finds it, so that the parts of the install
        // still agree with each other and it isn't turned down merely for contradicting itself.
        return [=] (WholeInstall& install, const Bytes& name) { install.renameEverywhere (told, name); };
    }

    // One more file, with the name in place of "?".
    Change added (const Bytes& path)
    {
        // "Korvane3/?/A.mov" and ".." give "Korvane3/../A.mov". The path must contain a question
        // mark, as replace() throws without one; only the first is replaced.
        return [=] (WholeInstall& install, const Bytes& name)
        {
            install.files.emplace_back (Bytes (path).replace (path.find ('?'), 1, name), "a stranger's");
        };
    }

    // The package itself.
    void named (WholeInstall& install, const Bytes& name)    { install.kind = install.kind.substr (0, 1) + name; }

    // Files that are called like those of a bought volume.
    void likeBought (WholeInstall& install, const Bytes& name)
    {
        // The sample must hold a film, as its name is taken from the result without a check.
        const auto movie = std::find_if (install.files.begin(), install.files.end(),
                                         [] (auto& file) { return file.first.ends_with (".mov"); });
        named (install, name);
        // Without a folder of their own, the files go where the package's name leads.
        attribute ("ExtractLocation") (install, "");
        // Takes what follows the last backslash. Without a backslash, rfind() + 1 wraps to 0 and
        // max() makes it 1, which leaves out the single character that stands before the name in a
        // package: "1A\B.mov" and "1B.mov" both give "B.mov".
        install.renameEverywhere (movie->first.substr (std::max (movie->first.rfind ('\\') + 1, size_t (1))), "DB0101.mov");
    }

    void withPatch (WholeInstall& install, const Bytes& name)
    {
        // The sample's own layers go, so that only the file with the name in question is left to
        // unpack. What follows the exclamation mark is the path inside the archive.
        std::erase_if (install.files, [] (auto& file) { return file.first.ends_with (".pth"); });
        install.files.emplace_back ("Korvane3/1.pth!" + name, "a stranger's");
    }

    // A second document tells of a disc that isn't the package's.
    void withOtherDisc (WholeInstall& install, const Bytes& name)
    {
        // Goes through a copy, since adding to install.files while looping over it would
        // invalidate the loop. The new document has the contents of the sample's own and differs
        // only in its name.
        for (const auto files = install.files; const auto& [path, contents] : files)
            if (const auto at = path.rfind (idOfSampleDisc + ".xml"); at != Bytes::npos)
                install.files.emplace_back (path.substr (0, at) + name + ".xml", contents);

        // Only now does the package refer to the second document, for its previews.
        attribute ("preview_discid") (install, name);
    }

    // It says that it is a later edition of a volume that the user has.
    void asNewEdition (WholeInstall& install, const Bytes& name)
    {
        // The volume takes the name of the one that the user has, "Swoopets Demo", and 99 lies
        // above the version 2 that he has of it. The category gets another id, so that it counts
        // as an addition and not as the one already there.
        for (const auto& [from, to] : { std::pair (idOfSampleDisc, name), { "Swoopets New", "Swoopets Demo" },
                                        { "version=\"2\"", "version=\"99\"" }, { "id=\"Loops\"", "id=\"More Loops\"" } })
            install.renameEverywhere (from, to);
    }

    // One way for a name to get in: what to install, and where in it the name is put.
    struct Entry
    {
        // Appears in the message of a failure, before the harmful name.
        const char* name;
        // Must be the first character of one of the samples, or the test stops at this row.
        char kind;       // of WholeInstall
        Change change;
    };

    // Each row is run once for each harmful name, on a fresh copy of the sample. A row changes one
    // place, so that a failure points to the code that reads this place.
    const Entry entries[]
    {
        { "the disc",                         'd', everywhere (idOfSampleDisc) },
        { "the disc of the previews",         'd', withOtherDisc },
        { "the folder of the previews",       'd', attribute ("preview_install_dir") },
        { "the volume",                       'd', everywhere ("Swoopets New") },
        { "folders of sources",               'd', attribute ("preview_path_on_disc|source_path_on_disc|file") },
        { "items on the disc",                'd', everywhere ("DB0101") },
        { "a folder on the disc",             'd', added ("Korvane3/?/A.mov") },
        { "an archive on the disc",           'd', added ("Korvane3/?.zip!A.mov") },
        { "a file in an archive on the disc", 'd', added ("Korvane3/More.zip!?") },
        { "a folder in such an archive",      'd', added ("Korvane3/More.zip!?/A.mov") },
        { "layers on the disc",               'l', withPatch },
        { "a volume of fonts",                'f', everywhere ("Tz Fonts New") },
        { "a preset of a font",               'f', added ("Fonts/?") },
        { "a texture of a font",              'f', added ("Textures/?") },
        { "the archive of a package",         'm', everywhere (idOfSampleDisc) },
        { "the disc in a package",            'm', withOtherDisc },
        { "a package of a new edition",       'm', asNewEdition },
        { "one more archive in a package",    'm', added ("1?.zip!?/A.mov") },
        { "a file in a package's archive",    'm', added ("1" + idOfSampleDisc + ".zip!?") },
        { "a volume in a catalog",            'c', everywhere (idOfSampleDisc) },
        { "the disc in a catalog",            'c', attribute ("preview_discid") },
        { "a folder in a catalog",            'c', added (idOfSampleDisc + "/?/A.mov") },
        { "a document in a catalog",          'c', added ("UpdatesXML/?.xml") },
        { "a package of templates",           't', named },
        { "files of a package of templates",  't', likeBought },
        { "a package with a plug-in",         'p', named },
        { "a download's package",             'w', named },
        { "templates",                        't', attribute ("plugInName|ID") },
        { "the volume of templates",          't', attribute ("VolumeName|volume") },
        { "files of templates",               't', attribute ("FileName") },
        { "folders of templates",             't', attribute ("ExtractLocation|MovieHeaderPath") },
        { "sources of templates",             't', attribute ("SourceFilePath|SourceDiscID|PreviewDiscID") },
        { "a collection of templates",        'k', named },
        { "a package in a collection",        'k', added ("1?.tzproject") },
        { "an archive in a collection",       'k', added ("1?.zip!New.tzproject") },
        { "a plug-in",                        'p', attribute ("plugInName") },
        { "files of a plug-in",               'p', everywhere ("Terms.txt") },
        { "the guide of a plug-in",           'p', everywhere ("Woodland Looks_UserGuide.pdf") },
        { "folders of a plug-in",             'p', attribute ("volumeName") },
        { "a file beside a download",         'w', everywhere ("New 3.mov") },
        { "a file in the watch folder",       'w', everywhere ("New 0.mov") },
        { "a file in the catalog",            'w', everywhere ("New 1.mov") },
        { "a preset in a download",           'w', everywhere ("New 2.mov") },
        { "pictures of a download",           'w', attribute ("thumbnailfilename|previewfilename") },
        { "folders of a download",            'w', attribute ("volumeName") },
        { "the volume of a download",         'w', attribute ("VID|type2|type3") },
        { "items of a download",              'w', attribute ("id|displayname") }
    };

    struct Outside : Roads
    {
        // A member, so that it lives through the whole of each test that uses this fixture.
        const test::Agreeing user;
    };
}

TEST_F (Outside, NamesLeadToNoFileOfTheUsers)
{
    const auto samples = sampleInstalls ({});
    // How many installs went through, for each kind. Without this count, a program that refused
    // everything would pass.
    std::map<char, int> taken;
    int number = 1;

    for (const auto& entry : entries)
        for (const auto& name : harmfulNames)
        {
            // The first character of a sample tells its kind.
            const auto sample = std::find_if (samples.begin(), samples.end(), [&] (auto& bytes) { return bytes[0] == entry.kind; });
            ASSERT_NE (sample, samples.end()) << entry.kind;
            // Parsed anew for each name, so that the change of one round isn't still there in the
            // next.
            auto install = WholeInstall::parse (*sample);
            // The change comes before the new ids. Where it has put the harmful name in place of
            // the disc's id, the renaming below finds nothing there and leaves the name as it is.
            entry.change (install, name);

            // A new id each time, or the catalog would know the disc from the last time.
            install.renameEverywhere (idOfSampleDisc, "NEW_D" + std::to_string (++number));
            // With the blank in front, "Swoopets New" becomes "Swoopets New 2" in the first round
            // and "Swoopets New 3" in the second, so volumes are new to the catalog as well.
            install.renameEverywhere (" New", " New " + std::to_string (number));

            try
            {
                // Harm arrives as an exception, a refusal merely as a count that doesn't rise.
                taken[entry.kind] += install.goThrough (test::temporaryFolder());
            }
            catch (const std::runtime_error& harm)
            {
                // Caught for each case, so that the rest of the table still runs and one run shows
                // every pair that fails.
                ADD_FAILURE() << entry.name << " called \"" << name << "\": " << harm.what();
            }
        }

    // What is refused at the door proves little.
    for (const auto& [kind, times] : taken)
        EXPECT_GT (times, 4) << kind;
}

static WholeInstall sampleOf (char kind)
{
    const auto samples = sampleInstalls ({});
    // The kind must be among the samples, as the result of the search is used without a check.
    return WholeInstall::parse (*std::find_if (samples.begin(), samples.end(), [=] (auto& bytes) { return bytes[0] == kind; }));
}

namespace
{
    // A folder of the user's own beside his volumes.
    struct Trip
    {
        // Writes the film, and with it the folder "Trip" in the library.
        Trip()     { asFile (contents, film); }
        // The folder goes with everything that a test has put into it, so that the next test finds
        // none.
        ~Trip()    { film.getParentDirectory().deleteRecursively(); }

        const Bytes contents = "the user's film";
        // The order of the two counts: `film` is made from `library`, and members are initialised
        // as they are declared.
        const File library { Utilities::getDefaultKorvane3CatalogPath() }, film = library.getChildFile ("Trip/film.mov");
    };
}

// A download says in his folder that the film is a part of templates, and then these come.
TEST_F (Outside, TwoPackagesTogetherTakeNoFilmOfTheUsers)
{
    const Trip trip;
    // The first document names film.mov as a source of templates; the second sends the first to a
    // volume called "Trip", which is the user's folder. So after the download, his film looks like
    // a part of some templates.
    std::vector<ContainerEntry> entries { { "TzProject.xml", QFFContentType::source,
                                            "<TzProject><Sources><Source ID='1' FileName='film.mov'/></Sources></TzProject>" },
                                          { "ExtractInfo.xml", QFFContentType::xml,
                                            "<ExtractInfo><File Name='TzProject.xml' type='1' destLocation='1' volumeName='Trip'/>"
                                            "</ExtractInfo>" } };
    const auto download = sampleOf ('w');

    // The document that describes the download comes from the sample. The first character of its
    // name is only the package's mark, and is skipped.
    for (const auto& [name, contents] : download.files)
        if (name.ends_with ("Browser.xml"))
            entries.push_back ({ name.c_str() + 1, QFFContentType::xml, contents });

    TzDownloadInstallerThread installer ({ asContainer (entries, TzDPreferences::GetInstance()->getDefaultWatchFolder()
                                                                     .getChildFile ("First.tzd")) });
    // run() is called and not startThread(), so the work happens here and is done when the call
    // returns.
    installer.run();
    // The first package has to be installed, or the second would find nothing prepared and prove
    // nothing.
    EXPECT_EQ (installer.getInstalled().size(), 1u);

    auto templates = sampleOf ('t');
    // Calls the package "Trip" and its film DB0101.mov. The next line makes that film.mov, so that
    // both packages now mean the user's file.
    likeBought (templates, "Trip");
    templates.renameEverywhere ("DB0101.mov", "film.mov");
    EXPECT_NO_THROW (templates.goThrough (test::temporaryFolder()));
    EXPECT_EQ (bytesOf (trip.film), trip.contents);
}

// It tells of a volume that is called like the user's folder, with an item that is called like his film.
TEST_F (Outside, ACatalogFromElsewhereTakesNoFilmOfTheUsers)
{
    const Trip trip;
    const auto folder = test::temporaryFolder().getChildFile ("catalog");
    auto catalog = sampleOf ('c');

    // The disc gets the name of the user's folder and the item that of his film: "Trip" and "film"
    // together lead to Trip/film.mov in his library.
    for (const auto& [from, to] : { std::pair (idOfSampleDisc, "Trip"), { "DB0101", "film" }, { "Swoopets New", "Swoopets Trip" } })
        catalog.renameEverywhere (from, to);

    // Written as plain files, since a catalog is a folder and not a package.
    for (const auto& [name, contents] : catalog.files)
        asFile (contents, folder.getChildFile (name));

    TzThreadWithProgressWindow window;
    MigrateInfoThread survey ({ kMigrateFromFolder, folder.getFullPathName() }, window);
    // Finds the volumes of the folder; the threads here are run in place, one after the other, as
    // each needs what the last has left behind.
    survey.run();
    ASSERT_EQ (survey.found.size(), 1u);
    const auto& volume = survey.found[0];
    // Takes the volume over without another place being chosen for it.
    MigrateThread (survey.found, {}, window).run();
    // Given up once and then found again by going through the library, so that the volume now
    // belongs to the library in which the film lies.
    giveUpProduct (volume.volumeName, volume.version, false);
    NewCatalogThread (trip.library).run();
    // Without this the volume would be unknown, and giving it up below would touch nothing anyway.
    ASSERT_TRUE (MyProductsDB::isMyProduct (volume.volumeName, volume.version));

    // This time with true. The answer must tell that files remain in the folder, and the film must
    // be among them with its old contents.
    const auto told = giveUpProduct (volume.volumeName, volume.version, true).joinIntoString ({});
    EXPECT_TRUE (told.contains ("There are still files in")) << told;
    EXPECT_EQ (bytesOf (trip.film), trip.contents);
}

// What is in the library can be copied into projects, and given away with them.
TEST_F (Outside, LinksInACatalogFromElsewhereBringNoFileOfTheUsersIntoTheLibrary)
{
    // Lies outside both the catalog and the library, and is reached from there only by links.
    const auto key = asFile ("the user's", UsersHome::videos().getChildFile ("key.mov"));
    const auto folder = test::temporaryFolder().getChildFile ("catalog"), discs = folder.getChildFile (idOfSampleDisc);

    for (const auto& [name, contents] : sampleOf ('c').files)
        asFile (contents, folder.getChildFile (name));

    // An item that really belongs to the catalog, by its path below the disc's folder. It is
    // looked up before the links are made, or the search could return one of them.
    const auto film = discs.findChildFiles (File::findFiles, true).getFirst().getRelativePathFrom (discs);
    // A link to the file and one to its folder, both within the disc, and a third beside the disc
    // that is called like the folder.
    ASSERT_TRUE (key.createSymbolicLink (discs.getChildFile ("film.mov"), false)
                 && key.getParentDirectory().createSymbolicLink (discs.getChildFile ("Films"), false)
                 && key.getParentDirectory().createSymbolicLink (folder.getChildFile (key.getParentDirectory().getFileName()), false));

    // An empty target leaves the volume where it is, the other brings it into the library. The
    // links must not count in either case.
    for (const auto& target : { File(), File (Utilities::getDefaultKorvane3CatalogPath()) })
    {
        TzThreadWithProgressWindow window;
        MigrateInfoThread survey ({ kMigrateFromFolder, folder.getFullPathName() }, window);
        survey.run();
        ASSERT_EQ (survey.found.size(), 1u);
        const auto& volume = survey.found[0];
        MigrateThread (survey.found, target, window).run();
        const auto owned = MyProductsDB::getMyProduct (volume.volumeName);
        ASSERT_TRUE (owned);
        const File place (owned->catalogFolder);
        // Shows that the two rounds really differ in where the volume ends up.
        EXPECT_EQ (place.getParentDirectory(), target != File() ? target : folder);
        // The check for the other side: the volume's own film must count as part of the library,
        // or the checks below would pass for a library that takes nothing.
        EXPECT_TRUE (place.getChildFile (film).existsAsFile() && isInLibrary (place.getChildFile (film)));

        // Either outcome will do: the link isn't there any more, or it is there and doesn't count.
        for (const auto* name : { "film.mov", "Films/key.mov" })
            if (const auto file = place.getChildFile (name); file.existsAsFile())    // else it stayed behind
                EXPECT_FALSE (isInLibrary (file)) << file.getFullPathName();

        // Leaves the second round a volume that nobody owns. The flag is set only where the volume
        // was brought into the library, so the catalog in the temporary folder is still there for
        // the next survey.
        giveUpProduct (volume.volumeName, volume.version, target != File());
    }

    // Looked at only after both rounds, as giving up a volume could have followed the links as
    // well.
    EXPECT_EQ (bytesOf (key), "the user's");
    key.deleteFile();
}

// Layers go by the names of pictures, and these are kept apart from their volumes.
TEST_F (Outside, ADiscReplacesNoLayersOfABoughtVolume)
{
    const auto bought = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("ChapelvineLayerPreviews/CV0101.qdf");
    // Taken before the disc comes, to be compared with the file afterwards.
    const juce::MD5 before (bought);
    auto disc = sampleOf ('l');
    // The file in the disc's archive has the same name as the layers of the bought volume.
    withPatch (disc, "CV0101.qdf");
    disc.renameEverywhere (idOfSampleDisc, "LAYERS_D01");
    // The disc must be accepted, or the unchanged file would say nothing.
    EXPECT_TRUE (disc.goThrough (test::temporaryFolder()));
    EXPECT_TRUE (bought.existsAsFile() && juce::MD5 (bought) == before);
}

// It says that it brings further items of a volume that the user has, and has others of the same names.
TEST_F (Outside, AFurtherPackReplacesNothingOfABoughtVolume)
{
    auto pack = sampleOf ('d');
    // The disc takes the name of the bought volume, and the volume's version becomes 99.
    asNewEdition (pack, UsersHome::boughtVolume);
    std::erase_if (pack.files, [] (auto& file) { return file.first.ends_with (".tpk") || file.first.ends_with (".png"); });
    const UsersHome home;
    // What the documents say at the moment. exchange() hands out this text for the search and
    // keeps the new one for the next round: 99 is first replaced by itself, then by 2, then 2 by
    // the text with the mark of a download.
    Bytes told = " version=\"99\"";

    // The second value is how many categories the volume should have afterwards. Only the pack
    // that has the user's version and is marked as downloadable adds its own, which makes two.
    for (const auto& [version, categories] : { std::pair (" version=\"99\"", 1), { " version=\"2\"", 1 },
                                               { " IsDownloadableProduct=\"1\" version=\"2\"", 2 } })
    {
        pack.renameEverywhere (std::exchange (told, version), version);
        // The folder must be called like the volume. The path is no constant, because the event
        // takes it by pointer.
        auto path = test::temporaryFolder().getChildFile (UsersHome::boughtVolume).getFullPathName();

        for (const auto& [name, contents] : pack.files)
            asFile (contents, File (path).getChildFile (name));

        KvEventHandler::getInstance()->handleEvent (Event::installDownloadedContents, &path);
        EXPECT_EQ (KorvaneDB::GetCategoriesForVolume (UsersHome::boughtVolume).size(), categories) << version;
        // Whatever version the pack claims, the one that the user has stays noted as 2.
        EXPECT_EQ (MyProductsDB::getMyProduct ("Swoopets Demo")->version, "2") << version;
        // Compared in each round, so that a failure tells which version did it.
        EXPECT_NO_THROW (home.expectUnharmed (version));
    }
}

// Volumes of fonts share a folder for their textures.
TEST_F (Outside, ADiscReplacesNoTextureOfABoughtVolume)
{
    const auto textures = getTextureFolder().getChildFile ("Standard"), disc = getDemoDiscs().getChildFile ("DEMO_TZF_D01");

    // Both discs bring a file Weave.tzTexture, the first with the contents of Denim and the second
    // with those of Jade. The check at the end tells by the contents which of them is there.
    for (const auto& [name, texture] : { std::pair ("Bought", "Denim.tzTexture"), { "Strange", "Jade.tzTexture" } })
    {
        // The leading "d" is the kind; the rest is the name of the disc.
        WholeInstall install { "dDEMO_TZF_D01", { { "Textures/Weave.tzTexture", bytesOf (textures.getChildFile (texture)) } } };

        // The documents are taken as they are. The other files only have to exist, so a short text
        // takes their place.
        for (const auto& file : disc.findChildFiles (File::findFiles, true))
            install.files.emplace_back (file.getRelativePathFrom (disc).toStdString(),
                                        file.hasFileExtension ("xml") ? bytesOf (file) : Bytes ("media"));

        // Both spellings are replaced, as the search minds capitals: the id holds DEMO, the titles
        // Demo. So each round has a disc and volumes of its own.
        for (const auto* told : { "DEMO", "Demo" })
            install.renameEverywhere (told, name);

        // Both must be installed. If the second were refused, the first texture would survive for
        // the wrong reason.
        EXPECT_TRUE (install.goThrough (test::temporaryFolder())) << name;
    }

    // Still Denim, so the first disc's texture was put there and the second left it alone.
    EXPECT_TRUE (textures.getChildFile ("Weave.tzTexture").hasIdenticalContentTo (textures.getChildFile ("Denim.tzTexture")));
}

// It is signed, but may be older than what the user has put among the fonts.
TEST_F (Outside, ThePatchOfAFontCollectionTouchesNoFileOfTheUsers)
{
    const UsersHome home;
    // The patch is told that the fonts are installed in this folder, so its orders start from
    // here.
    const auto volume = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Holiday");

    for (const auto& name : harmfulNames)
    {
        SCOPED_TRACE (name);
        String orders;

        // Four orders for each name: copy and delete, in the volume's folder and in the shared
        // one. For "~" the first reads <Copy SourceFile='new' DestinationFile='~'/>.
        for (const auto* place : { "DestinationFile='?'", "DestinationFile='Standard/?' TargetLocation='shared'" })
            for (const auto* order : { "<Copy SourceFile='new' ", "<Delete " })
                orders << order << String (place).replace ("?", name.c_str()) << "/>";

        juce::ZipFile::Builder archive;

        // The stream copies its text, because the archive is written only after the loop, when the
        // text is gone. The builder takes over the stream and deletes it.
        for (const auto& [file, text] : { std::pair ("Fonts/new", String ("new")),
                                          { "Fonts/run.xml", "<product><volume Id='Fonts'>" + orders + "</volume></product>" } })
            archive.addEntry (new juce::MemoryInputStream (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), 0, file, juce::Time());

        juce::MemoryOutputStream out;
        archive.writeToStream (out, nullptr);
        const auto package = test::temporaryFolder().getChildFile ("Fonts.tzpatch");
        asFile (bytesOf (out), package);
        // Signed after it is written, as a signature fits only the finished contents. Without one
        // the patch could be refused before its orders are read.
        test::sign (package);

        juce::StringPairArray volumes;
        // The id has to be the one in the order document, or the orders would find no volume.
        volumes.set ("Fonts", volume.getFullPathName());
        TzFontPatch patch (TzFontPatch::eFontInstallPatch, package);
        patch.SetInstalledVolumeDetails (volumes);
        patch.run();
        // Checked after each name, with the name in the trace, so that the harm of one isn't put
        // down to another.
        EXPECT_NO_THROW (home.expectUnharmed ("After the patch"));
    }
}

// A list of somebody else's says how its items are called where they are rendered.
TEST_F (Roads, NamesInAListLeadToNoFileOfTheUsers)
{
    const UsersHome home;
    auto& panel = *KvBatchComponent::getPanel();
    KvBatchItems sent, received;

    for (const auto& [line, volume] : { std::pair (kSwoopets, "Swoopets Demo"), { kTextures, "Textures Demo" } })
        for (const auto& name : harmfulNames)
        {
            // The last item of the volume serves for every name; only the name under which it is
            // saved differs.
            const auto items = KorvaneDB::getContents (line, volume, MyProductsDB::getMyProduct (volume)->version);
            panel.AddItemsToBatchList ({ items->getLast() });
            // The name goes into a copy, which is what the list gets. The panel's own item stays
            // as it was.
            auto& output = *sent.add (panel.getBatchListItems().back()->createCopy())->outputSettings;
            // The line feed is put in as the character itself, since here the list's writer and
            // not the test makes the document.
            output.saveName = String (name).replace ("&#10;", "\n");
        }

    // Written and read back, so that the names pass through the same reader as a list that comes
    // from elsewhere.
    juce::MemoryOutputStream list;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (sent, list));
    juce::MemoryInputStream in (list.getData(), list.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (received, in));
    // The items from which the list was made must go, or they would be rendered along with those
    // that were read.
    panel.removeAllBatchItems();

    for (auto* item : received)
        panel.addBatchItem (*item, true, true);

    // The folder is the user's own, with his films in it, so a name that leads astray can do harm
    // there.
    panel.setOutputLocationToAllItems (UsersHome::videos().getFullPathName());

    {
        // In a block of its own: its end checks that both dialogs came, before the files are
        // compared.
        test::ModalAnswers answers { { test::rendering, test::renderComplete } };
        send (Event::renderAll);
    }

    EXPECT_NO_THROW (home.expectUnharmed ("After a render"));
    // Removes what was rendered, after the comparison.
    home.tidy();
    panel.removeAllBatchItems();
}

// What is rendered is handed on, and nothing has shown it before.
TEST_F (Roads, AListRendersNoFilmOfTheUsers)
{
    const auto volume = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (UsersHome::boughtVolume);
    // "wedding" is the id that the items below get, so a search that reaches this folder would
    // take the film for an item's source.
    const auto film = asFile ("the user's", UsersHome::videos().getChildFile ("wedding.mov"));
    const auto folder = film.getParentDirectory();
    const File drive ("/dev/shm");    // on which he can write, as on any but a disc
    const auto backup = desktop::Folders::volumeRoots()[0].getChildFile ("Backup"), copies = drive.getNonexistentChildFile ("copies", {});
    // Makes the writable drive appear under the name "Backup" where discs are mounted.
    ASSERT_TRUE (drive.createSymbolicLink (backup, true));
    asFile ("the user's", copies.getChildFile ("wedding.mov"));
    KvBatchItems sent, received;

    // Puts an item into the list that a stranger could have written. The record is moved in last,
    // as the settings are made from it before.
    const auto add = [&] (ProductTypes line, std::unique_ptr<KvProductData> record)
    {
        auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (line);
        auto& item = *sent.add (new KvBatchItemDS());
        record->itemId = "wedding";
        item.itemSettings = facade.getDefaultItemSettingsForUserPrefs();
        item.outputSettings = facade.getOutputSettingsForBatch (*record);
        item.productData = std::move (record);
    };

    // The same folder twice: as a path that climbs out of the volume's folder, and in full.
    for (const auto& place : { folder.getRelativePathFrom (volume), folder.getFullPathName() })
    {
        auto transition = std::make_unique<KvSlidewispsProductData> (kSlidewisps);
        transition->setProductProperties (kSlidewisps, "Slidewisps", "Slidewisps");
        transition->setVolumeProperties ("Swoopets Demo", "Swoopets Demo", "2");
        transition->itemProductType = kQuickdeckAE;
        transition->sourceInstallPath = place;
        add (kSlidewisps, std::move (transition));
    }

    // A download calls its volume like one that the user has.
    KorvaneDB::execute ("INSERT INTO Tz_Download_Contents (VID, Version, PID, qff_file_name) VALUES ('Swoopets Demo', '9', 1, 'Free.tzd')");
    const auto items = KorvaneDB::getContents (kSwoopets, "Swoopets Demo", "2");
    auto onDrive = items->getLast()->productData->createCopy(), clip = items->getLast()->productData->createCopy();
    // The disc is called like the drive, and the parent like the folder on it, so together they
    // lead to copies/wedding.mov.
    onDrive->discId = backup.getFileName();
    dynamic_cast<KvVideoProductData&> (*onDrive).parentId = copies.getFileName();

    // Only where /dev/shm is mounted by itself; elsewhere it is an ordinary folder, and the case
    // doesn't arise.
    if (desktop::mountPoint (drive) == drive)
        add (kSwoopets, std::move (onDrive));

    // Elements are installed disc by disc, each in a folder that is called like it.
    const auto elements = KorvaneDB::getContents (kAnimbench, "Animbench Demo", "1");
    auto element = elements->getLast()->productData->createCopy();
    String installed;
    auto option = kPreviewsOnWeb;
    element->getPreviewsInstallPath (installed, option);
    // The element's disc stands for a folder below "Source", so a relative path in its place leads
    // from there to the user's videos.
    element->discId = folder.getRelativePathFrom (File (installed).getChildFile ("Source"));
    dynamic_cast<KvAbkProductData&> (*element).categoryId.clear();
    dynamic_cast<KvAbkProductData&> (*element).selectedParts = wholeClip;
    add (kAnimbench, std::move (element));

    // The download lies in a watch folder, beside a folder of the user's that is called like it.
    const Trip trip;
    // Version 8 says that the download Trip.tzd lies in the library. Without its extension that is
    // "Trip", the name of the user's folder beside it.
    KorvaneDB::execute ("INSERT INTO Tz_Download_Contents (VID, Version, PID, qff_file_name, source_folder_path) VALUES ('Swoopets Demo', "
                        "'8', 1, 'Trip.tzd', ?)", trip.library.getFullPathName());
    // Copied while `clip` still has its original values; it is changed for version 9 below.
    auto beside = clip->createCopy();
    beside->volumeVersion = "8";
    beside->qffFileName = "Trip.tzd";
    dynamic_cast<KvVideoProductData&> (*beside).parentId.clear();
    add (kSwoopets, std::move (beside));
    asFile ("the user's", trip.film.getSiblingFile ("wedding.mov"));

    clip->volumeVersion = "9";
    // Without its extension, this name is the full path of the folder with the user's film.
    clip->qffFileName = folder.getFullPathName() + ".tzd";
    dynamic_cast<KvVideoProductData&> (*clip).parentId.clear();
    add (kSwoopets, std::move (clip));

    juce::MemoryOutputStream list;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (sent, list));
    juce::MemoryInputStream in (list.getData(), list.getDataSize(), false);

    // Else items of discs that no volume has would be left out.
    KorvaneDB::execute ("INSERT INTO Products_Data_Table (contentIdentifier, field1) SELECT c.contentIdentifier, 'wedding' FROM "
                        "Category_Info_Table c JOIN All_Products_Table v ON v.volumeIdentifier = c.volumeIdentifier "
                        "WHERE v.volumeName IN ('Swoopets Demo', 'Animbench Demo') GROUP BY v.volumeName");
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (received, in));
    // The rows were needed only for reading the list. They go before the search, which would
    // otherwise find "wedding" in the catalog.
    KorvaneDB::execute ("DELETE FROM Products_Data_Table WHERE field1 = 'wedding'");
    // Had the reader dropped an item, its case would go untested without anyone noticing.
    ASSERT_EQ (received.size(), sent.size());

    for (auto* item : received)
    {
        SourceFinder sources;
        // An empty answer would mean that the sources were found. Each item must get a complaint
        // instead, and the root in the message shows where the search has been.
        EXPECT_NE (sources.find (*item), "") << sources.getRoot();
    }

    // Sounds, and sources in other sizes, have discs of their own. What the catalog knows may lie on a stick.
    KorvaneDB::execute ("INSERT INTO Tz_Download_Contents (VID, itemId, SourceDiscId, qff_file_name) VALUES ('Opener', 'Ring', 'Backup', "
                        "'Free.tzd')");
    // Whether the search for the disc "Backup" ends at the drive, for an item of this id and
    // volume.
    const auto isTakenFromDrive = [&] (const char* id, const char* itsVolume)
    {
        const auto record = items->getLast()->productData->createCopy();
        record->itemId = id;
        record->volumeName = itsVolume;
        return findDiscFor (*record, backup.getFileName()) == backup;
    };
    // No volume has this item, so the drive's name alone isn't enough.
    EXPECT_FALSE (isTakenFromDrive ("wedding", "Swoopets Demo") && desktop::mountPoint (drive) == drive);
    // This item is in the catalog, and may therefore lie on a drive.
    EXPECT_TRUE (isTakenFromDrive ("DB0101", "Swoopets Demo"));
    // Known only by the row that was put in above, which is enough.
    EXPECT_TRUE (isTakenFromDrive ("Ring", "Opener"));

    // Nobody may sit there when a list is rendered without a click.
    if (desktop::mountPoint (drive) == drive)
    {
        // The first two items are the transitions, so index 2 is the one on the drive. It was
        // added under the same condition that is checked here.
        const auto known = sent[2]->createCopy();
        known->productData->itemId = "DB0101";
        // With an id that the catalog knows, the search does reach the drive, and now tells the
        // user about it instead of using it.
        EXPECT_TRUE (SourceFinder().find (*known).startsWith ("You have a drive called")) << SourceFinder().find (*known);

        // Stands in for opening a list that renders without a click. The item is the one called
        // "wedding", and the second dialog must name it.
        const OpenedDocument list (".unattended", [&] (const File&)
        {
            KvBatchItems items;
            items.add (sent[2]->createCopy())->outputSettings->saveLocation = UsersHome::videos().getFullPathName();
            const test::ModalAnswers answers ({ test::rendering, test::saying ("wedding") });
            renderItems (items, false);
        });
        OpenedDocument::open ("/list.unattended");
    }

    // A volume that he has installed can mean his drive, too. Once he has said that it is a disc's copy, nobody asks again.
    for (const auto* answer : { "No", "Yes" })
        if (desktop::mountPoint (drive) == drive)
        {
            // "No" has to come first: it isn't remembered, so the question comes again, while
            // after "Yes" it doesn't.
            test::ModalAnswers answers ({ test::ModalAnswers::click (answer) });
            EXPECT_EQ (mayStandForDisc (backup.getFileName()), answer == String ("Yes"));
        }

    // Nothing answers dialogs here, so neither call may ask: the first name has been confirmed,
    // and the second belongs to no drive.
    EXPECT_TRUE (mayStandForDisc (backup.getFileName()) && mayStandForDisc ("NO_SUCH_DISC"));

    // Cards of cameras are called alike, too, and so are the films on them.
    const auto card = desktop::Folders::volumeRoots()[0].getChildFile ("EOS_DIGITAL");
    // A folder that tells nothing about a camera: the card still passes for a disc.
    card.getChildFile ("Lent").createDirectory();
    EXPECT_EQ (Utilities::findDvdRoot (card.getFileName()), card);
    // With a film in a camera's folder, the same card is no longer taken for one.
    asFile ("the user's", card.getChildFile ("DCIM/100CANON/MVI_0001.MOV"));
    EXPECT_EQ (Utilities::findDvdRoot (card.getFileName()), File());
    // The program's own folder outweighs the camera's.
    card.getChildFile ("Korvane3").createDirectory();
    EXPECT_EQ (Utilities::findDvdRoot (card.getFileName()), card) << "he has copied a disc to it";
    card.deleteRecursively();

    // The database outlives this test, so the downloads that were made up for it must go.
    KorvaneDB::execute ("DELETE FROM Tz_Download_Contents WHERE qff_file_name IN ('Free.tzd', 'Trip.tzd')");
    film.deleteFile();
    // This is a link to the whole of /dev/shm, so only the link is deleted and nothing is removed
    // recursively.
    backup.deleteFile();
    copies.deleteRecursively();
}

// No effect names it, the thumbnail needn't show it, and he hands the film on.
TEST_F (Roads, AListRendersNoPictureOfTheUsersThatOnlyAnEffectTakes)
{
    const auto pictures = File::getSpecialLocation (File::userPicturesDirectory), drive = desktop::Folders::volumeRoots()[0].getChildFile ("WORK");

    // Once in the folder for pictures and once on a drive, as the two are different kinds of
    // places for a source.
    for (const auto& own : { pictures.getChildFile ("passport.png"), drive.getChildFile ("passport.png") })
    {
        juce::Image picture (juce::Image::ARGB, 100, 100, true);
        // A colour that can be recognised in the film afterwards.
        picture.clear (picture.getBounds(), juce::Colours::magenta);
        ASSERT_TRUE (own.create().wasOk());
        {
            // The block closes the stream, so that the file is complete before the program reads
            // it.
            juce::FileOutputStream out (own);
            ASSERT_TRUE (juce::PNGImageFormat().writeImageToStream (picture, out));
        }

        auto& panel = *KvBatchComponent::getPanel();
        choose (*choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Slidewisps Demo"), "HD");
        // Taken from the preview, so the item has the composition that is changed below.
        panel.AddItemsToBatchList ({ KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0) });
        const auto& item = *panel.getBatchListItems().back();
        auto& canvas = *dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).composition;
        const auto& reference = *canvas.GetLayerAt (2);    // only the preview shows it
        // A reference and not a copy: the project's own source is changed, and with it what the
        // layer shows.
        auto& source = *Project::GetInstance().GetSourceWithId (reference.GetSourceId());
        source.type = SOURCE_TYPE::image;
        // From here on the layer, which only the preview shows, stands for the user's picture.
        source.file = own;
        source.width = source.height = 100;
        auto blend = Effect::getEffectByName ("ADBE Blend");
        blend->getAttributeAt (0)->SetValue (3);
        // The effect sits on another layer, one that is rendered. So the picture could get into
        // the film through the effect alone.
        canvas.GetLayerAt (0)->AddEffect (std::move (blend));
        // A new folder in each round, so that the film found below is the one just rendered.
        const auto folder = test::temporaryFolder().getChildFile ("Film");
        ASSERT_TRUE (folder.createDirectory());
        panel.setOutputLocationToAllItems (folder.getFullPathName());
        {
            test::ModalAnswers answers { { test::rendering, test::renderComplete } };
            send (Event::renderAll);
        }

        const auto films = folder.findChildFiles (File::findFiles, false, "*.mov");
        ASSERT_FALSE (films.isEmpty());
        media::MovieReader film (films[0]);
        media::Still frame { .width = film.info().width, .height = film.info().height, .depth = film.info().depth };
        // The buffer must have its full size before view() is handed out for the frame to be
        // written into.
        frame.pixels.resize ((size_t) (frame.width * frame.height));
        // The middle of the film, away from any fade at its ends.
        ASSERT_TRUE (film.frame (film.info().frames / 2, frame.view()));
        // The mask keeps the upper four bits of each colour, so that shades changed by compression
        // still count: 0xfb05f8 becomes 0xf000f0 and is taken for the picture's magenta. Not one
        // such pixel may be there.
        EXPECT_EQ (std::ranges::count_if (frame.pixels, [] (auto pixel) { return (pixel & 0xf0f0f0) == 0xf000f0; }), 0);
        // The second round takes the last item of the panel, and must render that one alone.
        panel.removeAllBatchItems();
        own.deleteFile();
    }

    drive.deleteRecursively();
}
