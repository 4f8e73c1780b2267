// Mounted discs with volumes to install, and the places where they go.
#pragma once

#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/InstallThread.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Folders.h>
#include <testkit/NewHome.h>

using namespace KorvaneDB;
using juce::File;
using juce::String;

// The base of the install tests: a home folder and a catalog of their own, and helpers that write
// discs as plain folders where drives are mounted. A usual test makes a disc, gets a job for it
// with jobFor(), runs that, and deletes the disc itself at the end.
struct Install : test::NewHome, TestCatalog
{
    static File getTrash()    { return File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash"); }
    static File installed (const String& path)    { return File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (path); }
    static File shared (const String& path)       { return File (Utilities::getProductSpecificFolder()).getChildFile (path); }
    static int count (const char* table)          { return integerOf (SqlStatement ("SELECT count (*) FROM ").name (table)); }

    // A mounted disc with a few previews.
    static File makeDisc (const String& id, const String& product = "Swoopets")
    {
        const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile (id);
        disc.getChildFile ("Korvane3/" + id + ".xml").create();
        // The document lists one item, A. The files B.mov and More/C.mov are on the disc too, but
        // the catalog knows nothing of them.
        disc.getChildFile ("Korvane3/" + id + ".xml").replaceWithText (
            "<product id='" + product.toLowerCase() + "' version='2'><volume id='" + id + " Volume' number='2' preview_discid='" + id
                + "' preview_install_dir='Korvane3'>"
            "<disc id='" + id + "' number='1'><parent id='Source'><category id='Loops'><content "
                                "id='A'/></category></parent></disc></volume></product>");

        for (auto* name : { "A.mov", "B.mov", "More/C.mov" })
        {
            disc.getChildFile ("Korvane3").getChildFile (name).create();
            // The name is repeated 100,000 times, so A.mov has 500,000 bytes and More/C.mov has
            // 1,000,000. No two previews have the same content.
            disc.getChildFile ("Korvane3").getChildFile (name).replaceWithText (String::repeatedString (name, 100000));
        }

        return disc;
    }

    static CatalogManagerData jobFor (const File& disc)
    {
        return PopulateCatalogManagerData (*describeVolume (findCatalogDocument (disc, disc.getFileName())),
                                           Utilities::getDefaultKorvane3CatalogPath());
    }

    // With more previews, for which the user is asked.
    static void addSecondDisc (ProductDetail& volume, const String& id)
    {
        // The copy is taken before it is added, so it doesn't contain itself. The disc isn't made
        // here; as long as it is missing, an install asks for it.
        auto more = volume;
        more.previewDiscId = id;
        more.discNumber = 2;
        more.previewInstallDir = "Extra";
        more.installationType = kInstallPreviewFolder;
        volume.children.push_back (more);
    }

    static void write (const File& file, const String& text)
    {
        file.create();
        file.replaceWithText (text);
    }

    static void watch (juce::Component&) {}    // a progress window goes by itself

    // Nothing that other tests have installed is left.
    static void emptyCatalogFolder()
    {
        installed ({}).deleteRecursively();
        installed ({}).createDirectory();
    }

    static bool run (CatalogManagerData& job)
    {
        // run() is called directly and not through startThread(), so the job is over when this
        // returns.
        CatalogThread installer;
        installer.populateDataList ({ &job });
        installer.run();
        return job.completed;
    }

    static void edit (const File& file, const String& from, const String& to)
    {
        // Replaces each occurrence in the file, and changes nothing if there is none. A wrong
        // search text therefore shows only in what a test expects later.
        file.replaceWithText (file.loadFileAsString().replace (from, to));
    }

    // The terms of a licence
    static void agree (juce::Component& dialog)
    {
        // The box has to be ticked before the button is pressed.
        test::find<juce::ToggleButton> (dialog)->triggerClick();
        test::ModalAnswers::click ("Continue") (dialog);
    }
};
