#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/addons/tests/Contents.h>
#include <korvane3/addons/tests/MinuteLater.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/EarlierDocument.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/presets/LibraryHandler.h>
#include <kit/ProductNumbers.h>
#include <platform/desktop/Signature.h>
#include <qffcodec/PackageWriter.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/Dialogs.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <random>
#include <thread>

namespace
{
    enum class Kind { download, plugIn, disc };

    struct Thing
    {
        Kind kind;
        String name, volume;
    };

    const Thing things[] { { Kind::download, "First.tzd", "Brick" }, { Kind::download, "Second.tzd", "Brick" },
                           { Kind::download, "Third.tzd", "Brick" }, { Kind::plugIn, "Gold.tzplugin", "Brick" },
                           { Kind::disc, "BRICK", "Brick" }, { Kind::disc, "STONE", "Stone" }, { Kind::disc, "CLAY", "Clay" },
                           { Kind::disc, "SPIN", "Spin" } };

    // Of animations, whose installs can go on later. All others are fonts.
    bool canBePaused (const Thing& thing)    { return thing.name == "SPIN"; }

    // Whatever the program has to say.
    struct Consent : juce::Timer
    {
        Consent()                       { startTimer (1); }

        void timerCallback() override
        {
            auto* dialog = juce::Component::getCurrentlyModalComponent();
            const auto asButton = [] (juce::Component& one) { return dynamic_cast<juce::Button*> (&one); };
            const auto isIt = [=] (auto& one) { return asButton (one) != nullptr && asButton (one)->getButtonText() == "OK"; };

            if (auto* found = dialog != nullptr ? test::findComponent (*dialog, isIt) : nullptr)
                asButton (*found)->triggerClick();
        }
    };

    // Something happens when a disc has been copied so far.
    struct Moment : TzThreadWithProgressWindow
    {
        Moment (int s, std::function<void()> a) : steps (s), action (std::move (a)) {}

        void setLeftMessage (const String& text, int) override    { isCopying = text == "Current item"; }

        void setProgress (double, int) override
        {
            if (isCopying && --steps == 0)
                std::thread (action).join();    // it knows nothing of what this one writes
        }

        int steps;
        bool isCopying = false;
        const std::function<void()> action;
    };

    // All of them bring a look, a texture and a clip under the same names, some of which are the same files.
    struct SharedWalk
    {
        explicit SharedWalk (int s) : seed (s), random ((unsigned) seed)
        {
            for (const auto& place : places())
                place.deleteRecursively();

            Install::getTrash().deleteRecursively();
            desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });

            for (const auto& thing : things)
                if (thing.kind == Kind::disc)
                    EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE previewDiscId = ?", thing.name));
                else
                    EXPECT_TRUE (KorvaneDB::UnInstallDownloadedContent (thing.name));
        }

        ~SharedWalk()
        {
            if (juce::SystemStats::getEnvironmentVariable ("SHOW", {}).isNotEmpty())
                std::cout << steps.joinIntoString ("\n") << std::endl;

            for (const auto& place : places())
                place.deleteRecursively();

            Install::getTrash().deleteRecursively();
        }

        void step()
        {
            const auto before = look(), trashBefore = lookInto ({ Install::getTrash() });
            auto deliveredBefore = delivered;
            const auto& thing = things[pick ((int) std::size (things))];
            const int action = pick (canBePaused (thing) ? 9 : 14), version = pick (2);
            steps.add (thing.name + " " + String (version) + ": " + String (action));

            if (action < 5)
                noteDelivered (thing, version, install (thing, version), before);
            else if (action == 5)
                fail (thing, version, before);
            else if (action < 9)
                uninstall (thing, action < 7);
            else if (action < 12)
                return use (action, before);
            else
                installMeanwhile (thing, version);

            const auto now = look(), trash = lookInto ({ Install::getTrash() });

            for (const auto* earlier : { &before, &trashBefore })
                for (const auto& [path, what] : *earlier)
                    expect (isIn (now, what) || isIn (trash, what), what + " is gone for good, from " + path);

            for (const auto& [path, what] : before)
                expect (! what.startsWith ("mine") || isIn (now, what), what + " is in the trash, from " + path);

            for (const auto* all : { &delivered, &kept })
                for (const auto& [name, files] : *all)
                    for (const auto& [path, what] : files)
                    {
                        expect (isThere (now, path, what), name + (all == &kept ? " had left " : " lacks ") + what + " in " + path);

                        // Items take a look of the first kind where there are both.
                        const auto hiding = now.find (File (path).withFileExtension ("tzfont").getFullPathName());
                        const bool isNew = hiding != now.end() && ! before.contains (hiding->first) && ! hiding->second.startsWith ("mine");
                        expect (! isNew || ! path.endsWith (".myfont") || ! deliveredBefore[name].contains (path),
                                name + "'s " + path + " is hidden");
                    }

            // Another edition of an installed package may replace them.
            if (action < 5 || action >= 9)
                std::erase_if (keptFilms, [&] (auto& one) { return ! isThere (now, one.first, one.second); });

            for (const auto& [path, what] : keptFilms)
                expect (isThere (now, path, what), "the kept film " + what + " has gone with an uninstall, from " + path);

            makeMinuteOlder (places());
        }

        juce::StringArray steps;

    private:
        int pick (int count)    { return int (random() % (unsigned) count); }

        void expect (bool isSo, const String& fault) const
        {
            EXPECT_TRUE (isSo) << fault << "\nin walk " << seed << ":\n" << steps.joinIntoString ("\n");
        }

        std::vector<File> places() const
        {
            return { folder, Install::installed ({}), getPresetsFolder(), getTextureFolder(), PlugInManager::getPlugInsFolder() };
        }

        Contents look() const    { return lookInto (places()); }

        Contents lookInto (const std::vector<File>& in) const
        {
            Contents found;

            for (const auto& place : in)
                for (const auto& file : place.findChildFiles (File::findFiles, true, "gold*;Oak*;a*.mov", File::FollowSymlinks::no))
                {
                    const auto what = names.find (juce::MD5 (file).toHexString());
                    found[file.getFullPathName()] = what != names.end() ? what->second : file.loadFileAsString();
                }

            return found;
        }

        static String tell (const Contents& contents, const File& file)
        {
            String told;

            if (const auto there = contents.find (file.getFullPathName()); there != contents.end())
            {
                told << there->second << " is there, noted in ";
                desktop::MadeFiles::forEach ([&] (auto& made) { told << (made.contains (file) ? made.getThing() + ", " : String()); });
            }

            return told;
        }

        //---- What they bring

        struct Part
        {
            String name, what;
            juce::MemoryBlock data;
        };

        // The same for each install of this edition.
        std::vector<Part> partsOf (const Thing& thing, int version)
        {
            std::mt19937 own (unsigned (seed * 100 + int (&thing - things) * 10 + version));
            std::vector<Part> parts;

            const auto* const look = own() % 3 == 0 ? "gold.myfont" : "gold.tzfont";
            const auto all = canBePaused (thing) ? std::vector { "a.mov", "ab.mov" } : std::vector { look, "Oak.tzTexture", "a.mov" };

            for (const String name : all)
            {
                const bool isCommon = own() % 2 == 0, hasOwnId = own() % 2 == 0;
                const auto ofThing = thing.name + " " + String (version) + String::repeatedString (".", 20 * int (&thing - things)) + " ";
                Part part { name, (isCommon ? "common " : ofThing) + name, {} };    // no two are as large
                part.data.append (part.what.toRawUTF8(), part.what.getNumBytesAsUTF8());

                if (name.endsWith (".tzTexture"))
                {
                    auto& known = textures[part.what];

                    if (known.isEmpty())
                    {
                        ids[part.what] = isCommon || ! hasOwnId ? String ("oak") : part.what;
                        PackageWriter writer (ids[part.what]);
                        writer.add ("a.txt", QFFContentType::source, part.data);
                        const auto file = test::temporaryFolder().getChildFile (name);
                        EXPECT_TRUE (writer.write (file) && file.loadFileAsData (known) && file.deleteFile());
                    }

                    part.data = known;
                }

                names[juce::MD5 (part.data).toHexString()] = part.what;
                parts.push_back (part);
            }

            return parts;
        }

        File placeOf (const Thing& thing, const Part& part) const
        {
            return part.name.startsWith ("gold")    ? presetFolderOf (thing.volume).getChildFile (part.name)
                 : part.name.startsWith ("Oak")     ? getStandardTextureFolder().getChildFile (part.name)
                 : thing.kind == Kind::download     ? folder.getChildFile ("Clips").getChildFile (part.name)
                 : thing.kind == Kind::disc         ? Install::installed (thing.name).getChildFile (part.name)
                                                    : PlugInManager::getPlugInsFolder().getChildFile ("Gold/Clips").getChildFile (part.name);
        }

        File writePackage (const Thing& thing, int version)
        {
            const auto file = folder.getChildFile (thing.name);
            folder.createDirectory();
            QFFFileWriter writer;
            EXPECT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, thing.kind == Kind::download
                                                  ? TzDownloadType::freecontent : TzDownloadType::freeplugin, qffpassword));
            const auto add = [&] (const String& name, juce::MemoryBlock data, QFFContentType type)
            {
                writer.AddData (std::make_unique<juce::MemoryInputStream> (data, true), name, type);
            };
            const auto addText = [&] (const String& name, const String& text)
            {
                add (name, { text.toRawUTF8(), text.getNumBytesAsUTF8() }, QFFContentType::xml);
            };
            String list;

            for (const auto& part : partsOf (thing, version))
            {
                add (part.name, part.data, QFFContentType::preview);
                list << "<f type='2' Name='" << part.name << (part.name.startsWith ("gold")  ? "' volumeName='Brick' destLocation='2'/>"
                                                              : part.name.startsWith ("Oak") ? "' destLocation='4'/>"
                                                                                             : "' volumeName='Clips' destLocation='3'/>");
            }

            addText ("ExtractInfo.xml", "<all>" + list + "</all>");
            addText ("Browser.xml", "<browser><content id='" + thing.name + "' type2='"
                                        + (thing.kind == Kind::download ? "Swoopets" : "PlugIns") + "'/></browser>");

            if (thing.kind == Kind::plugIn)
            {
                addText ("PlugIn.xml", "<PlugIn plugInName='Gold'/>");
                addText ("Wizard.xml", "<Wizard Text='Title'><Component/><Component/><Component/></Wizard>");
            }

            EXPECT_TRUE (writer.WriteFile());
            return file;
        }

        static const char* lineOf (const Thing& thing)    { return canBePaused (thing) ? "Animbench" : "Tz Fonts"; }

        File writeDisc (const Thing& thing, int version)
        {
            const auto disc = Install::makeDisc (thing.name, lineOf (thing));
            Install::edit (findCatalogDocument (disc, thing.name), thing.name + " Volume", thing.volume);

            for (const auto& part : partsOf (thing, version))
            {
                const auto file = disc.getChildFile (part.name.startsWith ("gold")  ? "Fonts"
                                                     : part.name.startsWith ("Oak") ? "Textures" : "Korvane3").getChildFile (part.name);
                EXPECT_TRUE (file.create().wasOk());

                if (! part.name.startsWith ("a") && (thing.name == "CLAY" || (thing.name == "BRICK" && seed % 2 == 0)))
                {
                    juce::ZipFile::Builder zip;
                    zip.addEntry (new juce::MemoryInputStream (part.data, true), 5, part.name, juce::Time());
                    juce::MemoryOutputStream packed;
                    zip.writeToStream (packed, nullptr);
                    EXPECT_TRUE (file.deleteFile() && file.withFileExtension ("zip").create().wasOk());
                    EXPECT_TRUE (file.withFileExtension ("zip").replaceWithData (packed.getData(), packed.getDataSize()));
                }
                else
                    EXPECT_TRUE (file.replaceWithData (part.data.getData(), part.data.getSize()));
            }

            return disc;
        }

        //---- What happens to them

        bool isInstalled (const Thing& thing) const
        {
            return thing.kind == Kind::disc ? MyProductsDB::getMyProduct (thing.volume).has_value()
                                            : IsDownloadedContentExistsInDB (thing.name);
        }

        enum class Fate { comes, fails, isCancelled };

        bool installDisc (const Thing& thing, int version, Fate fate, const std::function<void()>& meanwhile = {})
        {
            const auto disc = writeDisc (thing, version);
            const File inTheWay[] { NumberedPictures::folderOfLine (lineOf (thing)).getChildFile ("2.tpk"),
                                    NumberedPictures::ownFolder (lineOf (thing), thing.volume).getChildFile ("2.tpk") };

            if (fate == Fate::fails)
            {
                Install::write (disc.getChildFile ("Korvane3/2.tpk"), "pictures");

                for (const auto& place : inTheWay)
                    Install::write (place.getChildFile ("file"), "in a folder");
            }

            auto job = Install::jobFor (disc);
            job.jobKind = kJobInstallWithCatalog;
            CatalogThread installer;
            installer.populateDataList ({ &job });
            installer.SetIsPaused (canBePaused (thing));

            if (canBePaused (thing))
            {
                MadeForVolume (thing.name).noteAsEarlier();
                EarlierDocument::keep (thing.name);
            }

            Moment moment (1 + pick (12), [&]
            {
                if (meanwhile != nullptr)
                    meanwhile();

                if (fate == Fate::isCancelled)
                    installer.signalThreadShouldExit();
            });

            if (meanwhile != nullptr || fate == Fate::isCancelled)
            {
                installer.setProgressBarHandler (&moment);
                EXPECT_TRUE (installer.startThread() && test::pumpUntil ([&] { return ! installer.isThreadRunning(); }));
            }
            else
                installer.run();

            steps.add ("   " + installer.getNotice());

            if (canBePaused (thing) && (! job.completed || fate != Fate::comes))    // or another disc of it is missing
            {
                const Consent consent;
                job.completed = false;
                AbortInstallation (job);
            }

            disc.deleteRecursively();

            for (const auto& place : inTheWay)
                place.deleteRecursively();

            inTheWay[1].getParentDirectory().deleteRecursively();
            return job.completed;
        }

        bool install (const Thing& thing, int version)
        {
            if (thing.kind == Kind::disc)
                return installDisc (thing, version, Fate::comes);

            const auto file = writePackage (thing, version);

            if (thing.kind == Kind::download)
            {
                TzDownloadInstallerThread installer ({ file });
                installer.run();
                steps.add ("   " + (installer.getLacking().joinIntoString (", ") + installer.getRenamed().joinIntoString (", ")));
                return ! installer.getInstalled().empty();
            }

            const AddOnPackage package (file);
            PlugInInstallThread installer (package, {});
            installer.run();
            steps.add ("   " + installer.getMessage());
            return installer.hasInstalled() && file.deleteFile();
        }

        // All is as before.
        void fail (const Thing& thing, int version, const Contents& before)
        {
            if (const auto fate = pick (2) == 0 ? Fate::fails : Fate::isCancelled; thing.kind == Kind::disc)
            {
                if (installDisc (thing, version, fate))    // it had ended before
                    return noteDelivered (thing, version, true, before);
            }
            else if (thing.kind == Kind::download && ! isInstalled (thing))
            {
                QFFileReader reader;
                EXPECT_TRUE (reader.LoadFile (writePackage (thing, version).getFullPathName()));
                PackageFiles files (reader, folder);
                files.doubtEarlierOnes (BroughtFiles::areKept);
                EXPECT_TRUE (files.unpack());    // and the catalog can't take it
            }

            const auto now = look();

            for (const auto& [path, what] : before)
                expect (isThere (now, path, what), "after an install that failed " + path + " is no more " + what);

            for (const auto& [path, what] : now)
                expect (before.contains (path), "an install that failed has left " + path);
        }

        // The program installs downloads in the background.
        void installMeanwhile (const Thing& thing, int version)
        {
            const auto& other = things[pick (3)];
            const int versionOfOther = pick (2);
            const bool isToCome = pick (2) == 0;

            // What had to make way for an earlier edition comes back when the new one fails, whoever has found that there.
            const bool hasEarlier = isInstalled (thing) || kept.contains (thing.name);

            if (&other == &thing || thing.kind == Kind::plugIn || (! isToCome && hasEarlier))
                return;

            const auto meanwhile = [&]
            {
                steps.add ("   meanwhile " + other.name + " " + String (versionOfOther));
                const auto now = look();
                noteDelivered (other, versionOfOther, install (other, versionOfOther), now, false);
            };

            if (thing.kind == Kind::disc)
            {
                if (const auto fate = isToCome ? Fate::comes : pick (2) == 0 ? Fate::fails : Fate::isCancelled;
                    installDisc (thing, version, fate, meanwhile))
                    noteDelivered (thing, version, true, {}, false);

                return;
            }

            const auto file = writePackage (thing, version);
            QFFileReader reader;
            EXPECT_TRUE (reader.LoadFile (file.getFullPathName()));
            const ContentInstall content { .contents = TzDPreferenceParser::read (PackageFiles::readDocument (reader, "Browser.xml")),
                                           .package = file, .type = reader.GetTzDownloadType(), .digest = desktop::digestOf (file) };
            PackageFiles files (reader, folder);

            if (! isInstalled (thing))
                files.doubtEarlierOnes (BroughtFiles::areKept);

            EXPECT_TRUE (files.unpack());
            const auto unpacked = look();
            meanwhile();
            steps.add (isToCome ? "   and it comes" : "   and it fails");

            if (isToCome && KorvaneDB::InstallDownloadedContent (content))
            {
                files.keep();
                noteDelivered (thing, version, true, {}, false);
                std::erase_if (delivered[thing.name], [&] (auto& one) { return ! isThere (unpacked, one.first, one.second); });
            }
        }

        void uninstall (const Thing& thing, bool withFiles)
        {
            if (! isInstalled (thing))
                return;

            withFiles = withFiles || thing.kind == Kind::plugIn;
            test::ModalAnswers answers (withFiles ? std::vector<test::ModalAnswers::Answer> { Install::watch }
                                                  : std::vector<test::ModalAnswers::Answer>());
            steps.add (withFiles ? "   with its files" : "   its files stay");

            if (thing.kind == Kind::disc)
                steps.add ("   " + giveUpProduct (thing.volume, "2", withFiles).joinIntoString (", "));
            else
            {
                KvUninstallListModel list (thing.kind == Kind::download ? kTzDownloads : kPlugIns);

                for (auto* category : list.getRows())
                    for (const auto& item : category->children)
                        if (item.name == thing.name)
                            list.tick (item, true);

                for (const auto* row : list.getRows())
                    if (row->name == thing.name)
                        list.tick (*row, true);

                EXPECT_TRUE ((thing.kind == Kind::download ? list.DeleteFromKorvane (withFiles) : list.DeletePlugIns()).isEmpty());
            }

            if (! withFiles)
            {
                for (const auto& [path, what] : delivered[thing.name])
                    if (thing.kind == Kind::download && path.endsWith (".mov"))
                        keptFilms.emplace (path, what);

                kept[thing.name] = delivered[thing.name];
                hisSince.insert (wanted[thing.name].begin(), wanted[thing.name].end());
            }

            delivered.erase (thing.name);

            if (withFiles)    // but for the textures of volumes, which stay
                std::erase_if (wanted[thing.name], [&] (auto& one) { return thing.kind != Kind::disc || ! one.first.endsWith (".tzTexture"); });
        }

        // In looks that name it by its id alone.
        static File findShown (const String& id)
        {
            ++libraryChanges;    // the user's own doing, too
            return File (K4LibraryManager::textures().GetFileWithUniqueId (id));
        }

        // What has come, or was there already. Where it has no place, others must have that. Not alone: they may have had it a moment ago.
        void noteDelivered (const Thing& thing, int version, bool isInstalled, const Contents& before, bool isAlone = true)
        {
            const auto now = look();

            if (! isInstalled)
                return expect (now == before, thing.name + " wasn't installed, and has changed something");

            auto& own = delivered[thing.name];
            own.clear();
            kept.erase (thing.name);

            for (const auto& part : partsOf (thing, version))
            {
                const auto place = placeOf (thing, part);
                const auto beside = besideOther (place, thing.name.upToFirstOccurrenceOf (".", false, false));
                const auto isIn = [&] (const File& file) { return isThere (now, file.getFullPathName(), part.what); };
                const bool hasCome = isIn (place) || isIn (beside);

                if (hasCome)
                {
                    own[(isIn (place) ? place : beside).getFullPathName()] = part.what;
                    keptFilms.erase (place.getFullPathName());
                }

                for (const auto& file : { place, beside })    // another may have brought the same just then
                    if (isIn (file))
                        wanted[thing.name].insert ({ file.getFullPathName(), part.what });

                const auto hidden = place.withFileExtension ("tzfont");
                const bool isHidden = part.name.endsWith (".myfont") && hidden.existsAsFile();
                const auto isOfOthers = [&] (const File& file)
                {
                    const auto there = now.find (file.getFullPathName());
                    return there != now.end()
                        && (there->second.startsWith ("mine") || std::ranges::any_of (things, [&] (auto& other)
                           {
                               return &other != &thing && this->isInstalled (other) && wanted[other.name].contains (*there);
                           }));
                };

                const auto lacks = thing.name + " lacks " + part.what + ", and nobody else has its place: ";

                if (! isAlone)
                    continue;

                const auto inPlace = now.find (place.getFullPathName());
                const bool isKeptFilm = part.name.startsWith ("a") && inPlace != now.end() && hisSince.contains (*inPlace);

                if (part.name.startsWith ("Oak"))
                {
                    const auto shown = findShown (ids[part.what]);
                    const bool isTold = thing.kind == Kind::disc && isOfOthers (place);    // texts would show that one in any case
                    expect (hasCome ? isIn (shown) || isOfOthers (shown) : isTold || isOfOthers (beside),
                            lacks + tell (now, shown) + tell (now, beside));
                }
                else
                    expect ((hasCome && ! isHidden) || isKeptFilm || isOfOthers (place) || isOfOthers (hidden)
                                || isOfOthers (place.withFileExtension ("myfont")),
                            lacks + tell (now, place) + tell (now, hidden));
            }

            // Others that had left something there may have to make way for it; textures only where they were also its own.
            for (auto& [name, files] : kept)
                std::erase_if (files, [&] (auto& one)
                {
                    return ! isThere (now, one.first, one.second)
                        && (! one.first.endsWith (".tzTexture") || wanted[thing.name].contains (one));
                });
        }

        // The user, in the same folders.
        void use (int action, const Contents& before)
        {
            const auto mine = "mine " + String (++made);

            if (action == 9)
            {
                if (const auto place = placeOf (things[pick (5)], partsOf (things[0], 0)[(size_t) pick (3)]); ! place.exists())
                    Install::write (place, mine);
            }
            else if (! before.empty())
            {
                const File file (std::next (before.begin(), pick ((int) before.size()))->first);
                action == 10 ? (void) file.replaceWithText (mine + String::repeatedString (".", pick (90))) : (void) file.deleteFile();

                for (auto* all : { &delivered, &kept })
                    for (auto& [name, files] : *all)
                        files.erase (file.getFullPathName());

                keptFilms.erase (file.getFullPathName());

                steps.add ("   " + file.getFullPathName());
            }
        }

        const int seed;
        const File folder = test::temporaryFolder().getChildFile ("Packages");
        std::mt19937 random;
        int made = 0;
        std::map<String, juce::MemoryBlock> textures;
        std::map<String, String> ids;                 // of these
        std::map<String, String> names;               // by digest
        std::map<String, Contents> delivered, kept;    // by thing
        Contents keptFilms;                            // of downloads, unless they have come again
        std::set<std::pair<const String, String>> hisSince;    // what he has ever kept: his projects may use the films there
        std::map<String, std::set<std::pair<const String, String>>> wanted;    // by any of its editions, though the user may have deleted it
    };

    using SharedFiles = Install;
}

// WALKS=1000 looks for more, beginning with the walk FIRST. SHOW=1 tells all steps.
TEST_F (SharedFiles, StayWithAllWhoHaveThemInWhateverOrder)
{
    const int walks = juce::jmax (10, juce::SystemStats::getEnvironmentVariable ("WALKS", {}).getIntValue());
    const int first = juce::jmax (1, juce::SystemStats::getEnvironmentVariable ("FIRST", {}).getIntValue());

    for (int seed = first; seed < first + walks && ! HasFailure(); ++seed)
        for (SharedWalk walk (seed); walk.steps.size() < 60 && ! HasFailure();)
            walk.step();
}
