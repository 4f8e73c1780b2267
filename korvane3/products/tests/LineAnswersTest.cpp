// What the program does for each product line, against files/LineAnswers.txt: first what most lines do, then for each line only what it
// does otherwise. The answers of today lie in build/test-pictures/LineAnswers.txt; copy that file when a change is meant.
//
// Not recorded, as one would have to play or click to see it: lamps and columns of the detailed list, folders and logos of the tree, the
// views that the browser offers, what a click on a volume's lamp removes, pasted settings, panels and effects of the settings card.
#include "TestLines.h"
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/ChooseVolumesDialog.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/install/VolumeInstall.h>
#include <korvane3/catalog/install/VolumePictures.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/InstallProgressWindow.h>
#include <korvane3/data/queries/ItemColumns.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preferences/DefaultBrowserViews.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/remixer/FoldingPanels.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <korvane3/remixer/panels/SoundSettingsPanel.h>
#include <kit/ProgramFolders.h>
#include <kit/web/WebLinks.h>
#include <platform/desktop/Folders.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;
using juce::StringArray;

namespace
{
    // Asks the program the same questions about each product line and compares the answers with a
    // recorded text. The helpers return pairs of question and answer, which the test joins line by
    // line; findUsual then picks one usual answer for each question, and the text holds those
    // first and after them the deviations of each line. For the questions about volumes a disc is
    // written and installed into a new catalog, whose tables and folders are read back. Much of
    // this runs on shared state, namely the catalog, the paths, the facades and the model, so the
    // order of the questions counts.
    struct Answer { String question, answer; };
    using Answers = std::vector<Answer>;

    // Takes bool and text by overload. A pointer of another type would turn into a bool without a
    // word, which is why such pointers are compared with nullptr before they come here.
    String text (bool is)                       { return is ? "yes" : "no"; }
    String text (const char* name)              { return name != nullptr ? name : "none"; }

    //---- How the lines are asked. What moves is asked in its new place: the answers stay.

    String getKind (ProductTypes line)
    {
        // The value of the kind serves as index, so the names have to keep the order of the kinds
        // and there has to be one for each.
        static constexpr const char* names[] { "picture", "sound", "song", "layered picture", "project", "bundle" };
        return names[(int) kindOf (line)];
    }

    InstallChoices getChoices (ProductTypes line)    { return InstallChoices::of (line); }

    // Puts the row of the line in the table of product lines into words. The order of the
    // questions here becomes their order in the recorded file.
    Answers getRow (ProductTypes type)
    {
        const auto& line = ProductLine::of (type);
        const char* link = nullptr;

       // Expands to a comparison for each link in the list: the line keeps a pointer to a member,
       // and #name turns the matching member into its name. A link that matches none stays null
       // and is written as none.
       #define KORVANE_LINK_NAME(name) if (line.preview.link == &KvPathsManager::name) link = #name;
        KORVANE_WEB_LINKS (KORVANE_LINK_NAME)
       #undef KORVANE_LINK_NAME

        return
        {
            { "facade", text (*line.facadeName != 0 ? line.facadeName : nullptr) },
            { "cell", String (line.browse.cellWidth) + " x " + String (line.browse.cellHeight) },
            { "picture while dragged", text (line.browse.dragImage) },
            { "logo in the tree", text (line.browse.treeLogo) },
            { "view", String ((int) line.browse.view) },
            { "library browser", text (line.browse.libraryBrowser) },
            { "wizard in the menu", text (line.browse.wizard.item) },
            { "volume control", text (line.preview.sound) },
            { "link of previews", text (link) },
            { "shows search results", text (line.browse.showsSearchResults) },
            { "starts empty", text (line.preview.startsEmpty) },
            { "search of its own", text (line.browse.search != nullptr) },
            { "loops in cells", String ((int) line.preview.cellLoop) },
            { "word in the log", text (line.logWord) },
            { "word for failures", text (line.logWordOfFailures) }
        };
    }

    // The row with a facade that has no panels.
    ProductLine withTestFacade (ProductLine line)
    {
        line.create = TestFacade::create;
        return line;
    }

    //---- The answers

    // The number from which on an answer holds stands before it.
    String forVolumes (const std::function<String (int volume)>& ask)
    {
        StringArray answers;
        String last;

        // An answer is compared with the one before it, not with the first. Yes for volumes 1 to 3
        // and no from 4 to 7 gives "yes; from volume 4 on no". Volume 1 is written even when its
        // answer is empty, which would otherwise equal the empty start of last.
        for (int volume = 1; volume <= 7; ++volume)
            if (const auto answer = ask (volume); volume == 1 || answer != last)
            {
                answers.add (volume == 1 ? answer : "from volume " + String (volume) + " on " + answer);
                last = answer;
            }

        return answers.joinIntoString ("; ");
    }

    String nameOf (ProductTypes line)          { return ProductNames::getProductNameOnProductType (line); }
    String folderNameOf (ProductTypes line)    { return ProductNames::getProductSpecificFolderNameOnProduct (nameOf (line)); }

    // Makes a volume as a catalog document could describe it, with nothing on a disc. The callers
    // change the copy they get to ask about downloads, parts or other ways to install.
    ProductDetail describe (ProductTypes line, int volume, const char* version = "1")
    {
        ProductDetail detail;
        detail.productName = nameOf (line);
        detail.volumeName = "Volume";
        detail.version = version;
        detail.volumeNumber = volume;
        detail.previewDiscId = "VOL_D01";
        detail.previewInstallDir = "Folder";
        // The sizes all differ, so that an answer betrays which of them the program has taken.
        detail.totalPreviewSize = 1024;
        detail.totalMediumSize = 2048;
        detail.totalHighSize = 4096;
        detail.totalSourceSize = 8192;
        detail.mergedPreviewsInstallSize = 10;
        detail.layeredPreviewsInstallSize = 20;
        detail.isNewProduct = true;
        return detail;
    }

    // The places of this machine have names instead.
    String withoutPlaces (String path)
    {
        const std::pair<File, const char*> places[] { { getPresetsFolder(), "<presets>" }, { getTextureFolder(), "<textures>" },
                                                      { Utilities::getDefaultKorvane3CatalogPath(), "<catalog>" },
                                                      { Utilities::getProductSpecificFolder(), "<products>" },
                                                      { K3MovieDownloadStack::getDownloadFolder(), "<fetched>" } };

        // The folders are replaced in this order. One that lies within another has to stand before
        // it, or its path would be cut up by the shorter one and no longer be found.
        for (const auto& [folder, name] : places)
            path = path.replace (folder.getFullPathName(), name);

        // Temporary names change from run to run. One of them turns the whole text into a fixed
        // phrase, so that the recorded file stays the same.
        return path.contains ("/temp_") ? "a temporary file" : path;
    }

    String textOf (const InstallChoice& choice, const InstallSizes& sizes)
    {
        return String (choice.type) + " \"" + choice.text + "\" " + String (sizes.*choice.size) + " GB";
    }

    Answers getInstallAnswers (ProductTypes line)
    {
        Answers answers;
        const auto add = [&] (const String& question, const String& answer)    { answers.push_back ({ "install: " + question, answer }); };

        auto part = describe (line, 1), collection = describe (line, 1), download = describe (line, 1);
        // Half of the 1024 that describe gives. The part becomes the single child of withParts, so
        // the sizes show whether the part or the whole was counted.
        part.totalPreviewSize = 512;
        collection.hasMasterDisc = true;
        collection.children = { describe (line, 1), describe (line, 2) };
        download.isDownloadableProduct = true;
        add ("the wizard asks", forVolumes ([&] (int volume) { return text (InstallChoices::areOffered (describe (line, volume))); }));
        add ("the wizard asks for a collection", text (InstallChoices::areOffered (collection)));
        add ("the wizard asks for a download", text (InstallChoices::areOffered (download)));

        auto withParts = describe (line, 1);
        withParts.children = { part };
        const auto sizes = InstallSizes::of (withParts);
        const auto choices = getChoices (line);

        // Four rows are written for each line, even if it has fewer choices; the missing ones are
        // none. The line's own name gives way to a placeholder, as texts that are otherwise equal
        // would differ between lines.
        for (size_t i = 0; i < 4; ++i)
            add ("choice " + String (i + 1),
                 i < choices.choices.size() ? textOf (choices.choices[i], sizes).replace (nameOf (line), "<line>") : "none");

        add ("full", choices.full ? textOf (*choices.full, sizes) : "none");
        add ("textures", text (choices.haveTextures) + ", " + String (sizes.textures) + " GB");
        add ("volumes are chosen", text (choices.areVolumesChosen));
        add ("existing files are kept", text (choices.keepExistingFiles));

        auto folderOfDisc = describe (line, 1);
        folderOfDisc.installationType = kInstallPreviewFolder;
        const auto ofFolder = PopulateCatalogManagerData (folderOfDisc, "/catalog");
        add ("a folder of its disc goes to", withoutPlaces (ofFolder.installPath));
        add ("its size", String (ofFolder.productRecord.totalPreviewSize));

        CatalogManagerData job;
        job.productRecord.productName = nameOf (line);
        add ("progress in the wizard", text (TzFontsInstallProgressWindow::isUsedFor (job)));
        job.downloadable = true;
        add ("progress of a download in the wizard", text (TzFontsInstallProgressWindow::isUsedFor (job)));

        // Makes a new dialog for each description, so nothing chosen for one carries over to the
        // next, and lists what a user could operate: the number of types in a visible box, the
        // enabled switches by their text, and the place if it can be changed.
        const auto ask = [&] (const ProductDetail& detail)
        {
            InstallPreviewsDialogContent dialog;
            dialog.populateComboBox ({ detail });
            StringArray offered;

            for (auto* child : dialog.getChildren())
                if (child->getName() == "Previews Type" && child->isVisible())
                    offered.add (String (dynamic_cast<juce::ComboBox&> (*child).getNumItems()) + " types");
                else if (auto* button = dynamic_cast<juce::ToggleButton*> (child); button != nullptr && button->isEnabled())
                    offered.add (button->getButtonText());
                else if (child->getName() == "TargetPath" && child->isEnabled())
                    offered.add ("place");

            return offered.joinIntoString (", ");
        };
        add ("the dialog offers", forVolumes ([&] (int volume) { return ask (describe (line, volume)); }));
        add ("the dialog offers for version 2", ask (describe (line, 1, "2")));

        static constexpr SkinImage banners[] { "Fonts_Livetype01.png"_skin, "CTA_Projects.png"_skin, "ABK2_vertical.png"_skin,
                                               "GB_Image_Vertical.png"_skin, "TC_vertical.png"_skin, "V1 Texture_ver.jpg"_skin };
        const auto folder = folderNameOf (line);
        const auto banner = getBanner (describe (line, 1));
        // Says none without a banner and another for one that isn't in the list; a match replaces
        // that by its place, counted from 1. Recorded numbers therefore depend on the order of the
        // banners.
        String shown = banner.isValid() ? "another" : "none";

        for (size_t i = 0; i < std::size (banners); ++i)
            if (banner.isValid() && banners[i].in (folder.toRawUTF8()).get() == banner)
                shown = String (i + 1);

        add ("banner", shown);
        return answers;
    }

    // Fills fresh preferences with the defaults of the program, so what a user has set on this
    // machine plays no part.
    Answers getPreferences (ProductTypes line)
    {
        GeneralPreferences general;
        setBrowserDefaults (general);
        const auto view = general.thumbnailViews.find (line);
        StringArray columns;

        if (const auto found = general.productHeaders.find (line); found != general.productHeaders.end())
            for (const auto& column : found->second)
                if (column.visibility != 0)
                    columns.add (column.columnName + " " + String (column.width));

        const auto describeView = [] (const ThumbnailView& v)
        {
            return String (v.size) + ", " + String (v.cells) + " in a row, fixed " + text (v.sizeFixed) + ", shown " + String (v.shownSize)
                    + ", name " + text (v.nameShown) + ", icons " + text (v.iconsOnMouseOver);
        };
        return { { "thumbnails at first", view != general.thumbnailViews.end() ? describeView (view->second) : "none" },
                 { "columns at first", columns.joinIntoString (", ") } };
    }

    // What the user has selected in the browser.
    struct Selection : KvBrowserUI, KvItemPreview
    {
        // Registers itself as the current browser for as long as it lives; the destructor takes it
        // out, so no pointer to a dead object remains.
        Selection()               { KvGuiManager::SetCurrentBrowserUI (this); }
        ~Selection() override     { KvGuiManager::SetCurrentBrowserUI (nullptr); }

        void eventOccurred (int, int) override                           {}
        KvPlayer* getPlayer() override                                   { return nullptr; }
        KvItemPreview* getItemPreview() override                         { return this; }
        int getNumOfItems() override                                     { return 1; }
        // Claims one selected item in any case, so item has to be set before a command is asked
        // whether it is enabled.
        int getNumSelectedItems() override                               { return 1; }
        void selectAllItems() override                                   {}
        void deselectAllItems() override                                 {}
        KvBatchItemDS* getDataForItem (int) override                     { return item; }
        std::vector<KvBatchItemDS*> getDataForAllItems() override        { return { item }; }
        juce::SparseSet<int> getSelectedItemsIndices() override          { return {}; }
        std::vector<KvBatchItemDS*> getSelectedItemsData() override      { return { item }; }
        void clearBrowser() override                                     {}

        KvBatchItemDS* item = nullptr;
    };

    // Goes down into submenus and collects the commands that can be used there. A command with a
    // submenu isn't named itself; a disabled one without a submenu also takes the second branch,
    // where its empty list adds nothing.
    void addEnabled (const Commands& commands, StringArray& names)
    {
        for (const auto& command : commands)
            if (command.subMenu.empty() && command.isEnabled())
                names.add (command.getName());
            else
                addEnabled (command.subMenu, names);
    }

    // A separator becomes a dash and a disabled entry stands in brackets, as in "Open, -,
    // (Delete)". Entries of submenus aren't visited, as the iterator stays on one level unless
    // told otherwise.
    String textOf (const juce::PopupMenu& menu)
    {
        StringArray entries;

        for (juce::PopupMenu::MenuItemIterator i (menu); i.next();)
            entries.add (i.getItem().isSeparator ? "-" : i.getItem().isEnabled ? i.getItem().text : "(" + i.getItem().text + ")");

        return entries.joinIntoString (", ");
    }

    struct LineAnswers : TestLines
    {
        LineAnswers()
        {
            auto& links = *KvPathsManager::getInstance();
           // Each link gets its own name as address, so a recorded address shows which link it was
           // built from, and nothing depends on the real servers.
           #define KORVANE_FILL_LINK(name) links.name = #name "/";
            KORVANE_WEB_LINKS (KORVANE_FILL_LINK)
           #undef KORVANE_FILL_LINK

            // Thumbnails that other tests have installed: some lines look which there are.
            for (const auto& pack : File (Utilities::getProductSpecificFolder()).findChildFiles (File::findFiles, true, "*.tpk"))
                pack.deleteFile();
        }

        ~LineAnswers() override
        {
            // The model and the manager of paths outlive the fixture. The choice is emptied and
            // the manager with the made-up links destroyed, so that later tests don't meet them.
            model().setCurrentViewedProduct (kNoProductType);
            chooseVolume ({});
            KvPathsManager::destroyInstance();
        }

        static void startAnew()
        {
            // The instance goes before its file is deleted, and the catalog is made afterwards.
            // The questions below ask for items 1 and 2, so they need a catalog whose numbers
            // begin anew.
            Databasefunc::DestroyInstance();
            Databasefunc::getCatalogFile().deleteFile();
            EXPECT_TRUE (Databasefunc::CreateCatalog());
        }

        struct Volume
        {
            // Stands before the questions of this volume in the record. It is empty for the first
            // one, whose answers are the measure for the others.
            const char* name;
            int number;
            // Type and category go into the catalog document; the category also serves as the item
            // type of a download in getItemAnswers.
            const char *version, *type, *category;
            bool isDownload;
        };

        // Each file is written with its own path as content, by which takeInstalledFiles knows it
        // again wherever and under whatever name it has been installed. The paths have to differ
        // and stay below 50 characters, as larger files aren't read there.
        static constexpr const char* filesOfDisc[]
        {
            "Korvane3/A.mov", "Korvane3/1.tpk", "Korvane3/disc_1.png", "Korvane3/line.jpg", "Korvane3/Layered Previews/L.lhm",
            "Korvane3/Merged Previews/M.ogg", "Korvane3/Chordleaf/A.pdf", "Korvane3/Previews/P.mov", "Low/A.jpg", "Med/A.jpg", "High/A.jpg",
            "Standard/T.tzTexture", "Vectors/A.ai", "AEProjects/A.aep", "Projects/A.zip", "Fonts/A.myfont", "Textures/T.jpg", "Source/A.mov"
        };

        // Items that name each other, with everything that the document of some line has.
        static File writeDisc (ProductTypes line, const Volume& volume)
        {
            const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("VOL_D01");
            disc.deleteRecursively();

            for (const auto* file : filesOfDisc)
            {
                disc.getChildFile (file).create();
                disc.getChildFile (file).replaceWithText (file);
            }

            // One value fills the four attributes that can name another file. ItemA names ItemB
            // there, and ItemB gets an empty text, so the recorded items show both cases.
            const auto item = [] (const char* id, const char* contentType, const char* isFolder, const String& other)
            {
                return "<content id='" + String (id) + "' type='4' contentType='" + contentType + "' folderoption='" + isFolder
                       + "' frames='90' originalfps='30' resx='720' resy='486' sourceFileSize='3' source_size='5' audio_file='" + other
                       + "' audio_file1='" + other + "' wipename='" + other + "' psdFileName='" + other + "' artist='Ann'>"
                       "<keywords>red</keywords><vectors>v1</vectors>"
                       "<Filters>Food,Fruit,Fresh,Blue</Filters><tracks><track id='1' name='Bass' links='2'/></tracks></content>";
            };

            disc.getChildFile ("Korvane3/VOL_D01.xml").replaceWithText (
                "<product id='" + nameOf (line) + "' version='" + volume.version
                + "' IsDownloadableProduct='" + String ((int) volume.isDownload) + "'><volume id='Volume' name='Volume' "
                "number='" + String (volume.number) + "' volumetype='" + volume.type
                + "' preview_discid='VOL_D01' preview_install_dir='Korvane3' preview_suffix='.sfx'><disc id='VOL_D01' number='1'>"
                "<parent id='Source' name='Source'><category id='" + volume.category + "' name='Category' preview_path_on_disc='Korvane3/'>"
                + item ("ItemA_L_RGB", "ttf", "yes", "ItemB_L_RGB") + item ("ItemB_L_RGB", "png", "no", {})
                + "</category></parent></disc></volume></product>");

            // Two filters have the same name: one is a folder.
            disc.getChildFile ("Korvane3/VOL_D01_Filter.xml").replaceWithText (
                "<Composite_Filters p='" + nameOf (line) + "' v='Volume'><f d='Folders' n='Folders' i='' u=''>"
                "<f d='Food' n='Food' i='' u=''><f d='Fruit' n='Fruit' i='' u=''>"
                "<f d='Fresh' n='Fresh' i='' u=''/></f></f></f><f d='Look' n='Look' i='' u=''>"
                "<f d='Blue' n='Blue' i='' u=''/><f d='Fresh' n='Fresh' i='' u=''/></f></Composite_Filters>");
            return disc;
        }

        static String rows (const SqlStatement& query)
        {
            StringArray found;

            for (const auto row : KorvaneDB::select (query))
            {
                StringArray fields;

                for (int i = 0; i < (int) row.getNames()->size(); ++i)
                    fields.add (row.text (i));

                found.add (fields.joinIntoString ("|"));
            }

            return withoutPlaces (found.joinIntoString (" / "));
        }

        static Answers getCatalogAnswers()
        {
            Answers answers;

            for (int item = 1; item <= 2; ++item)
            {
                // The names of the fields come from the item, while the columns behind them go by
                // number: key i belongs to column i. Empty fields are left out of the answer.
                const auto keys = ItemColumns::ofItem (item).getKeys();
                StringArray fields;

                for (const auto row : KorvaneDB::select ("SELECT * FROM Products_Data_Table WHERE itemIdentifier = ?", item))
                    for (int i = 0; i < keys.size(); ++i)
                        if (const auto value = row.text (ItemColumns::nameOf (i).c_str()); value.isNotEmpty())
                            fields.add (keys[i] + "=" + value);

                answers.push_back ({ "item " + String (item), fields.joinIntoString (" ") });
            }

            // The queries are sorted by rowid, since without an order a database may return rows
            // as it likes. Two of them join FilterItemMap, one with Filter and one with ctaFilter;
            // the second gives rows just while Filter is empty, so that the same number isn't read
            // from both tables.
            const std::pair<const char*, SqlStatement> tables[]
            {
                { "keywords", "SELECT contentId, keywords, sourceFileSize FROM Keywords_Info_Table ORDER BY rowid" },
                { "tracks", "SELECT * FROM Tracks_Info_Table ORDER BY rowid" },
                { "tree of items", "SELECT parentId, childId, isFolder FROM Item_Parent_Relation_Table ORDER BY rowid" },
                { "vectors", "SELECT * FROM Item_Vector_Map ORDER BY rowid" },
                { "folders", "SELECT * FROM Folder_Contents WHERE itemId NOT LIKE '$$%' AND childItemId <> 'Volume' ORDER BY rowid" },
                { "filters", "SELECT m.itemIdentifier, f.Name FROM FilterItemMap m JOIN Filter f ON f.Id = m.FilterId ORDER BY m.rowid" },
                { "filters of the tree", "SELECT m.itemIdentifier, f.filterId, f.filterName FROM FilterItemMap m JOIN ctaFilter f "
                                         "ON f.filterId = m.FilterId WHERE NOT EXISTS (SELECT 1 FROM Filter) ORDER BY m.rowid" },
                { "filters of projects", "SELECT m.ItemIdentifier, f.filterName FROM Tz_FilterItemMap m JOIN ctaFilter f "
                                         "ON f.filterId = m.FilterId ORDER BY m.rowid" }
            };

            for (const auto& [question, query] : tables)
                answers.push_back ({ question, rows (query) });

            return answers;
        }

        // Where the files of the disc have gone. Each holds its own name there.
        static Answers takeInstalledFiles()
        {
            // A sorted set for each source, so the order in which a system lists its folders
            // doesn't reach the answers.
            std::map<String, std::set<String>> places;

            for (const auto& root : { File (Utilities::getDefaultKorvane3CatalogPath()), File (Utilities::getProductSpecificFolder()),
                                      getTextureFolder(), getPresetsFolder() })
                for (const auto& file : root.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
                    if (const auto source = file.getSize() < 50 ? file.loadFileAsString() : String();
                        std::any_of (std::begin (filesOfDisc), std::end (filesOfDisc), [&] (auto* name) { return source == name; }))
                    {
                        places[source].insert (withoutPlaces (file.getFullPathName()));
                        // Removed once noted: the next volume must find its own files and not
                        // those of this one.
                        file.deleteFile();
                    }

            Answers answers;

            // Goes through the list of the disc and not through what was found, so a file that was
            // left out gets its row too, as nowhere.
            for (const auto* source : filesOfDisc)
            {
                StringArray names;

                for (const auto& place : places[source])
                    names.add (place);

                answers.push_back ({ "installs " + String (source), names.isEmpty() ? "nowhere" : names.joinIntoString (", ") });
            }

            return answers;
        }

        // Runs through the life of a volume: its disc is written, installed and asked about, then
        // the catalog forgets the installation and finds the volume again by its folder, and at
        // last its items are asked. The steps share one catalog and build on each other, so a
        // question moved to another place may get another answer.
        static Answers getVolumeAnswers (ProductTypes line, const Volume& volume)
        {
            startAnew();
            addRow ("Tz_Download_Contents", { { "itemIdentifier", 7 }, { "itemId", "ItemA_L_RGB" }, { "VID", "Volume" },
                                              { "VType", nameOf (line) }, { "qff_file_name", "VOL_D01.tzproject" } });
            const auto disc = writeDisc (line, volume);
            const auto catalogFolder = Utilities::getDefaultKorvane3CatalogPath();
            Answers answers;

            auto job = PopulateCatalogManagerData (*describeVolume (findCatalogDocument (disc, "VOL_D01")), catalogFolder);
            job.jobKind = kJobInstallWithCatalog;
            job.packageFile = disc.getFullPathName();
            // Number 2 installs medium previews and the others low ones, so both are recorded.
            job.productRecord.installationType = volume.number == 2 ? kInstallMedium : kInstallLow;
            InstallReport report;
            const auto isDone = VolumeInstall (job, report, {}).run() == ProcedureStatus::Success;
            answers.push_back ({ "install", isDone ? "complete" : "failed" });

            // Asked directly after the installation, before the test makes folders of its own, and
            // the files are gone afterwards.
            for (const auto& answer : takeInstalledFiles())
                answers.push_back (answer);

            const auto getState = []
            {
                return rows ("SELECT option, productInfo, installedPreviewsType, catalogFolder FROM All_Products_Table");
            };
            answers.push_back ({ "installed volume", getState() });
            answers.push_back ({ "layer previews", withoutPlaces (LayeredDocuments::folderOf (line, "Line: Volume").getFullPathName()) });

            for (const auto& answer : getCatalogAnswers())
                answers.push_back (answer);

            StringArray discs;

            for (const auto& source : PopulateSourceCatalogData ({ job }, line))
                discs.add (source.productRecord.catalogFolder + " to " + withoutPlaces (source.installPath));

            answers.push_back ({ "discs of sources", discs.joinIntoString (", ") });

            // Takes the marks of the installation away, while the rows stay. What the next answer
            // shows has then been set by the found volume.
            KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 0, installedPreviewsType = 0, option = 0, catalogFolder = ''");
            const auto folder = File (catalogFolder).getChildFile ("VOL_D01");
            folder.getChildFile ("Low").createDirectory();
            folder.getChildFile ("Med").createDirectory();
            const auto found = FoundVolume::withDisc ("VOL_D01");
            // The state is read after ownIn has run, as the condition comes first; without a
            // volume for the disc, ownIn isn't called and the answer is unknown.
            answers.push_back ({ "found volume", found && found->ownIn (folder, false) ? getState() : "unknown" });
            answers.push_back ({ "project of a found volume", rows ("SELECT source_folder_path FROM Tz_Download_Contents") });
            folder.deleteRecursively();

            for (const auto& answer : getItemAnswers (line, volume))
                answers.push_back (answer);

            return answers;
        }

        // A sound that is made for an animation, and a later version of the volume.
        static Answers getSoundAnswers (ProductTypes line)
        {
            // The last argument begins inside the quotes of the id and has to close them itself.
            // "Item'" gives just an id, and the sound adds further attributes in the same way.
            const auto import = [] (const String& product, const char* name, const char* version, const char* attributes)
            {
                const auto document = test::temporaryFolder().getChildFile ("volume.xml");
                document.replaceWithText ("<product id='" + product + "' version='" + version + "'><volume id='" + name
                                          + "' number='1' preview_discid='" + name + "'><disc id='D' number='1'><parent id='Source'>"
                                          "<category id='HD'><content id='" + attributes
                                          + "/></category></parent></disc></volume></product>");
                EXPECT_EQ (importCatalogDocument (document), ProcedureStatus::Success) << product;
            };
            const auto getItem = [] (int item) { return getCatalogAnswers()[(size_t) item - 1].answer; };

            startAnew();
            import (nameOf (line), "Volume", "1", "Item'");
            import (nameOf (kNoisewell), "Sounds", "1", "Sound' matchingAnimation='Item.mov' audio_offset_for_PAL='3'");
            // Read before the second version is imported, since that import may change what the
            // catalog holds.
            const auto withSound = getItem (1);
            import (nameOf (line), "Volume", "2", "Item'");
            return { { "item with a sound", withSound },
                     { "the same in a later version",
                       rows ("SELECT field2, field3, field4 FROM Products_Data_Table WHERE field1 = 'Item' ORDER BY rowid") } };
        }

        // Gives the caller a copy of the first listed item that isn't a folder. A list without one
        // leads to a record made by hand with the same id as on the disc, and a facade that makes
        // no record leads to null, which ends the questions.
        static std::unique_ptr<KvBatchItemDS> makeFirstItem (ProductTypes line, const KvBatchItems& listed)
        {
            for (const auto* item : listed)
                if (! item->productData->isFolder)
                    return item->createCopy();

            auto item = std::make_unique<KvBatchItemDS>();
            item->productData = facadeOf (line).newRecord();

            if (item->productData == nullptr)    // lists hold items of other lines
                return {};

            item->productData->setProductProperties (line, nameOf (line), nameOf (line));
            item->productData->setVolumeProperties ("Volume", "Volume", "1");
            item->productData->setItemID ("ItemA_L_RGB");
            return item;
        }

        static Answers getItemAnswers (ProductTypes line, const Volume& volume)
        {
            Answers answers;
            const auto add = [&] (const char* question, const String& answer)
            {
                answers.push_back ({ question, withoutPlaces (answer) });
            };

            // Without a facade there is no one to ask: the line gets none of these questions, and
            // findUsual counts the lines that do.
            if (KvFacadeFactory::getInstance()->getFacadeByType (line) == nullptr)
                return answers;

            model().choose ({ .volume = "Volume", .version = volume.version, .volumeNumber = volume.number });
            const auto describeList = [] (const KvBatchItems& items)
            {
                StringArray names;

                for (const auto* item : items)
                    names.add (item->productData->getItemID() + " on disc " + String (item->productData->discNumber));

                return names.joinIntoString (", ");
            };
            const auto listed = KorvaneDB::getContents (line, "Volume", volume.version);
            add ("listed", describeList (*listed));
            // The contents are read in two ways and both answers are recorded, so a difference in
            // items or in their order shows.
            add ("listed in the library", describeList (*NewKorvaneDB::GetContents (line, "Volume", volume.version)));

            auto& facade = facadeOf (line);
            const auto item = makeFirstItem (line, *listed);

            if (item == nullptr)
                return answers;

            auto& data = *item->productData;
            const auto describeFiles = [] (const PreviewFiles& files)
            {
                return files.movieFile + (files.audioFile.isEmpty() ? "" : " with " + files.audioFile);
            };
            add ("previews", describeFiles (facade.previewFiles (*item, "/folder")));
            add ("previews on the disc", describeFiles (facade.previewFilesOnDisc (*item, "/disc/")));
            add ("preview on the web", facade.previewAddress (*item));
            add ("list of previews on the web", facade.previewListAddress (data));
            add ("fetched preview", K3MovieDownloadStack::getKeptFile (data).getFullPathName());
            add ("layered document", LayeredDocuments::of (data).getFullPathName());
            add ("player of its own", text (facade.needsItemPlayer (*item)));
            const auto disc = facade.getNeededDisc (*item);
            add ("needs a disc", text (facade.needsDisc (*item)) + " " + disc.id + " " + disc.name);
            add ("refused", facade.refusal (*item));
            // A line that refers to itself answers "its line", so that such lines agree; another
            // name then stands for a line that borrows from others.
            const auto describeLine = [&] (const String& name) { return name == nameOf (line) ? "its line" : name; };
            add ("defaults of", describeLine (facade.getNameOfDefaults (data)));
            add ("defaults in the menu", describeLine (KvSettingsView::getDefaultsName (*item)));
            add ("belongs to", describeLine (nameOf (data.getOwnLine())));
            add ("picture is stored", text (data.hasStoredPicture()));

            if (const auto* video = dynamic_cast<const KvVideoProductData*> (&data))
            {
                add ("thumbnails", video->getThumbnailPack().getFullPathName());
                add ("type", String (video->type));
            }

            StringArray labels;

            for (const auto& info : data.getInfo())
                labels.add (info.label + "=" + info.value);

            add ("info", labels.joinIntoString (", "));
            data.detailsLoaded = true;
            add ("menu", textOf (makeMenu (MenuEntries::usual (item.get()), {})));

            // Made after the item and therefore destroyed before it, so the registered browser
            // doesn't point to a lost item.
            Selection selection;
            selection.item = item.get();
            model().setCurrentViewedProduct (line);
            model().releaseItems();    // so that the selection counts, and not that of the line's page
            StringArray wizards;
            addEnabled (wizardCommands(), wizards);
            add ("wizard commands", wizards.joinIntoString (", "));
            const auto canBeAdded = [] { return text (batchCommands().front().isEnabled()); };
            add ("can be rendered", canBeAdded());
            model().choose (model().getChoice().withFolder ("Textures"));
            add ("can be rendered from \"Textures\"", canBeAdded());
            // Taken back before the download is asked, whose menu would otherwise be made with the
            // folder chosen.
            model().choose (model().getChoice().withFolder ({}));

            KvBatchItemDS download;
            auto record = std::make_unique<TzDownloadProductData>();
            record->setProductProperties (kTzDownloads, nameOf (line), nameOf (line));
            record->itemType = volume.category;
            download.productData = std::move (record);
            add ("menu of a download", textOf (makeMenu (MenuEntries::usual (&download), {})));
            return answers;
        }

        static Answers getFacadeAnswers (ProductTypes line)
        {
            if (KvFacadeFactory::getInstance()->getFacadeByType (line) == nullptr)
                return {};

            auto& facade = facadeOf (line);
            StringArray qualities;

            for (const auto& quality : facade.sourceQualities())
                qualities.add (String (quality.type) + " " + quality.folder + " " + text (quality.discKey));

            const auto output = facade.getDefaultOutputSettingsForUserPrefs();
            return { { "always in the tree", text (facade.isAlwaysVisibleInTreeView()) },
                     { "has a wizard", text (facade.getWizard() != nullptr) + ", offers one " + text (facade.offersWizard()) },
                     { "qualities of sources", qualities.joinIntoString (", ") },
                     { "renders", text (facade.getItemRenderer() != nullptr) },
                     { "keeps defaults", text (facade.getDefaultItemSettingsForUserPrefs() != nullptr) },
                     { "format at first", output != nullptr ? String (output->outputFormat) : "none" } };
        }

        static Answers getPanelAnswers (ProductTypes line)
        {
            KvAudioRemixerSettings sound (line);
            const auto isChoice = [] (const juce::Component& c) { return c.getName() == "render"; };
            // A panel without such a box and one whose render control is of another type both give
            // null here, and the answer is none.
            const auto* engines = dynamic_cast<juce::ComboBox*> (test::findComponent (sound, isChoice));
            return { { "engines for sounds", engines != nullptr ? String (engines->getNumItems()) : "none" } };
        }

        // What stands above the settings of an item.
        static std::map<ProductTypes, String> getHeadings()
        {
            // Facades made so far are dropped before the lines are replaced, so the next ones have
            // to come from the rows with test facades.
            KvFacadeFactory::deleteInstance();
            std::vector<ProductLine> lines;

            for (const auto& line : ProductLine::all())
                lines.push_back (withTestFacade (line));

            KvFacadeFactory::setLines (lines);
            std::map<ProductTypes, String> headings;

            for (const auto line : ProductNames::all())
            {
                KvSettingsHolderComponent holder;
                const auto item = makeItem ("A", line);
                holder.setBatchSettings (item.get());
                StringArray names;

                for (auto* child : holder.getChildren())
                    if (dynamic_cast<KvRemixerSettingsButton*> (child) != nullptr)
                        names.add (child->getName());

                headings[line] = names.joinIntoString (", ");
            }

            // The same two steps back: without them the questions that follow would be put to the
            // test facades.
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines (ProductLine::all());
            return headings;
        }
    };
}

static const String sameAsFirst ("as volume 1");    // isn't recorded

// The answer that most lines give, question by question. One that is recorded as usual stays so as long as a line gives it: with each new
// line the majority may change, and with it what is recorded of all others.
static Answers findUsual (const std::vector<std::pair<ProductTypes, Answers>>& lines, const StringArray& recorded)
{
    // The block of usual answers ends at the first empty row. If there is none, as with a missing
    // file, indexOf gives -1 and the block is taken as empty.
    const StringArray usualRows (recorded.begin(), std::max (0, recorded.indexOf ("")));
    // An answer that equals volume 1 isn't written, so it counts as the usual one when the block
    // has no row for its question. With an empty block that holds for each question.
    const auto wasUsual = [&] (const String& question, const String& answer)
    {
        // Has to match the way AreAsRecorded writes a row, with two spaces before the question and
        // a colon after it.
        const auto start = "  " + question + ": ";
        const auto isOfQuestion = [&] (auto& row) { return row.startsWith (start); };
        return answer != sameAsFirst ? usualRows.contains (start + answer)
                                     : std::none_of (usualRows.begin(), usualRows.end(), isOfQuestion);
    };

    // Keeps the questions in the order in which they first appear; the map would sort them by
    // name.
    std::vector<String> questions;
    std::map<String, std::vector<std::pair<String, int>>> counts;

    for (const auto& [line, answers] : lines)
        for (const auto& a : answers)
        {
            auto& given = counts[a.question];

            if (given.empty())
                questions.push_back (a.question);

            const auto same = std::find_if (given.begin(), given.end(), [&] (auto& g) { return g.first == a.answer; });
            same != given.end() ? (void) ++same->second : given.push_back ({ a.answer, 1 });
        }

    Answers usual;

    for (const auto& question : questions)
    {
        const auto& given = counts[question];
        // Pairs compare their first parts before the second: an answer recorded as usual and given
        // by 1 line beats a new one given by 30. With equal pairs max_element takes the first,
        // which is the answer met earliest.
        const auto most = std::max_element (given.begin(), given.end(), [&] (auto& a, auto& b)
        {
            return std::pair (wasUsual (question, a.first), a.second) < std::pair (wasUsual (question, b.first), b.second);
        });
        usual.push_back ({ question, most->first });
    }

    return usual;
}

TEST_F (LineAnswers, AreAsRecorded)
{
    // The one without a name has to come first. Together they cover low and medium previews, a
    // second version, a category other than HD, and a volume that is downloaded.
    static constexpr Volume volumes[]
    {
        { "",             1,  "1", "",          "HD",        false },
        { "volume 2: ",   2,  "2", "",          "HD",        false },
        { "volume 41: ",  41, "1", "Tickfalls", "Tickfalls", false },
        { "download: ",   2,  "1", "",          "HD",        true }
    };

    // Asked before the loop, as this drops and replaces the facades of the whole program and must
    // not happen while a line is being asked.
    const auto headings = getHeadings();
    std::vector<std::pair<ProductTypes, Answers>> lines;

    for (const auto line : ProductNames::all())
    {
        SCOPED_TRACE (nameOf (line));
        auto& answers = lines.emplace_back (line, Answers { { "kind", getKind (line) }, { "headings", headings.at (line) } }).second;
        const auto add = [&] (const Answers& more)    { answers.insert (answers.end(), more.begin(), more.end()); };
        add (getRow (line));
        add (getPreferences (line));
        add (getFacadeAnswers (line));
        add (getPanelAnswers (line));
        add (getInstallAnswers (line));
        add (getSoundAnswers (line));
        // Made anew for each line: volumes are compared within a line, not between lines.
        std::map<String, String> ofFirst;

        for (const auto& volume : volumes)
            for (auto [question, answer] : getVolumeAnswers (line, volume))
            {
                // The line's own folder gets a common name, so that lines that install alike give
                // equal answers and can share the usual one.
                answer = answer.replace ("<products>/" + folderNameOf (line) + "/", "<line>/");
                // An answer that is there already stays as it is. The first volume thus sets the
                // measure: if volume 2 gives the same, "volume 2: listed" becomes "as volume 1". A
                // question that comes up for the first time keeps its answer in full.
                const auto first = ofFirst.emplace (question, answer);
                answers.push_back ({ volume.name + question, first.second || first.first->second != answer ? answer : sameAsFirst });
            }
    }

    const auto file = test::fixture ("LineAnswers.txt");
    const auto known = StringArray::fromLines (file.loadFileAsString());
    const auto usual = findUsual (lines, known);
    String recorded = "Most lines\n";

    // Usual answers that equal volume 1 aren't written, and findUsual relies on that gap when it
    // reads the block the next time.
    for (const auto& [question, answer] : usual)
        if (answer != sameAsFirst)
            recorded << "  " << question << ": " << answer << "\n";

    for (const auto& [line, answers] : lines)
    {
        // The empty row before the name also ends the block of usual answers, which findUsual
        // looks for.
        recorded << "\n" << nameOf (line) << "\n";

        for (const auto& a : answers)
            if (std::none_of (usual.begin(), usual.end(), [&] (auto& u) { return u.question == a.question && u.answer == a.answer; }))
                recorded << "  " << a.question << ": " << a.answer << "\n";
    }

    const auto programs = File::getSpecialLocation (File::currentExecutableFile).getParentDirectory();
    const auto today = programs.getSiblingFile ("test-pictures/LineAnswers.txt");
    today.getParentDirectory().createDirectory();
    // Written before the comparison, so the file is there to be copied when it fails. The line
    // ends are fixed, so the text doesn't depend on the system.
    today.replaceWithText (recorded, false, false, "\n");

    const auto rowsToday = StringArray::fromLines (recorded);

    // Runs to the end of the longer text. Beyond its end a StringArray gives an empty string, so
    // rows that one text has in addition show as a difference.
    for (int i = 0; i < std::max (rowsToday.size(), known.size()); ++i)
        if (rowsToday[i] != known[i])
        {
            ADD_FAILURE() << "now:      " << rowsToday[i] << "\nrecorded: " << known[i]
                          << "\ndiff " << file.getFullPathName() << " " << today.getFullPathName();
            // One difference can shift the rows after it, so the first is reported, with a command
            // that shows the rest.
            break;
        }
}
