/*
 * Installs a volume, or one part of it, from a disc or a downloaded package. The source is found
 * first, because the catalog document and the previews are both looked for below it. A volume that
 * the catalog doesn't know is read from its XML before the install or import, and store() writes
 * it within a transaction. The XML is kept for later once everything has succeeded. Messages to
 * the user go through the report.
 */
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/VolumeInstall.h>
#include <korvane3/data/DiscQueries.h>
#include <korvane3/data/VolumeQueries.h>
#include <kit/database/Databasefunc.h>
#include <kit/ProgramFolders.h>
#include <platform/Documents.h>

using juce::File;
using juce::String;

VolumeInstall::VolumeInstall (CatalogManagerData& toInstall, InstallReport& toReportTo, const InstallOptions& o)
    : job (toInstall), volume (toInstall.productRecord), report (toReportTo), options (o),
      line (ProductNames::getProductTypeOnProductName (volume.productName))
{
}

ProcedureStatus VolumeInstall::run()
{
    if (! findDisc())
        return ProcedureStatus::Failed;

    if (isPart())
        return installPart();

    // A plain kJobInstall goes on without reading the catalog document. The other kinds read it if
    // the volume isn't known yet, and anything but success ends the run here.
    if (job.jobKind != kJobInstall && ! isInCatalog())
        if (const auto status = readCatalog(); status != ProcedureStatus::Success)
            return status;

    const auto status = job.jobKind == kJobInstall || job.jobKind == kJobInstallWithCatalog ? installVolume() : importOnly();

    if (status == ProcedureStatus::Success && isNew)
        keepCatalogDocument();

    return status;
}

// The disc ----------------------------------------------------------------------------------------------------------

bool VolumeInstall::findDisc()
{
    disc = job.downloadable ? File (job.packageFile) : Utilities::findDvdRoot (volume.previewDiscId);

    // A whole volume may also lie on the disc of its library. This has to be settled before
    // findPreviews(), which goes by isOnLibraryDisc to choose the folder.
    if (disc == File() && ! isPart())
    {
        disc = Utilities::findDvdRoot (volume.libraryDiscId);
        isOnLibraryDisc = disc != File();
    }

    previews = isPart() ? findBelow (disc, (job.downloadable ? "Korvane3/" : "") + volume.catalogFolder) : findPreviews();

    // A disc without the expected folder counts as not found. The request goes to the report and
    // the run fails; there is no waiting here.
    if (disc == File() || ! previews.isDirectory())
    {
        askForDisc();
        return false;
    }

    return true;
}

File VolumeInstall::findPreviews() const
{
    // For kLayerhum the whole number of the version decides: "1.5" gives 1 and doesn't count,
    // "2.0" does. These lines take their folder from previewsType, before any other source is
    // tried.
    const bool hasBothTypes = line == kPsalmhum || line == kTunecrate || (line == kLayerhum && volume.version.getIntValue() > 1);
    auto folder = hasBothTypes                                ? String (options.previewsType != 0 ? "Korvane3/Layered Previews" : "Korvane3/Merged Previews")
                : VolumeLayout::of (line).previews != nullptr ? String (VolumeLayout::of (line).previews)
                : volume.relativeFolder.isNotEmpty()          ? volume.relativeFolder
                                                              : KorvaneDB::getPreviewDirectory (volume.volumeName, volume.version);
    // On a library disc the previews are one level deeper, in a folder named by previewDiscId. The
    // bit of value 8 in productGroupId can add another level: 12 has it, 4 hasn't.
    if (isOnLibraryDisc)
        folder << "/" << volume.previewDiscId << (line == kTzFonts || (volume.productGroupId & 8) != 0 ? "/Previews" : "");

    return findBelow (disc, folder);
}

void VolumeInstall::askForDisc() const
{
    const bool forPart = isPart();
    const bool isOfLibrary = volume.libraryDiscId.isNotEmpty();
    const auto number = String (volume.discNumber);

    // The first case that fits wins, so a part with a disc number gets here whatever its line.
    // Disc 2 of library L in product P gives "Please Insert P: L disc 2 to continue installation."
    if (forPart && volume.discNumber > 0)
        report.askFor ("Please Insert " + (line == kAnimbench && ! isOfLibrary ? String() : volume.productName + ": ")
                        + (isOfLibrary ? volume.libraryVolumeName : volume.volumeName) + " disc " + number + " to continue installation.");
    else if (forPart && (line == kShapebench || line == kTextures || line == kQuilloraCollections))
        report.askFor ("Please Insert " + volume.volumeName + ": Install Disc");
    else if (! forPart && line == kAnimbench)
        report.askFor ("Please Insert Install Disc of " + volume.volumeName);
    else if (! forPart && isOfLibrary && volume.discNumber > 0)
        report.askFor ("Please Insert preview disc " + number + " to continue installation of previews");
    else
        report.askFor ("Please Insert Tessary DVD " + volume.volumeName);
}

// The catalog -------------------------------------------------------------------------------------------------------

bool VolumeInstall::isInCatalog() const    { return KorvaneDB::isPreviewDiscExists (volume.previewDiscId).has_value(); }

ProcedureStatus VolumeInstall::readCatalog()
{
    catalogDocument = findBelow (disc, volume.relativeFolder + "/" + volume.previewDiscId + ".xml");

    if (catalogDocument == File())
        catalogDocument = findCatalogDocument (disc, volume.previewDiscId);

    filterDocument = catalogDocument.getSiblingFile (volume.previewDiscId + "_Filter.xml");
    const auto status = catalog.read (catalogDocument, filterDocument);
    isNew = status == ProcedureStatus::Success;

    // Only a failure is explained here; another status goes back to the caller without a message.
    if (status == ProcedureStatus::Failed)
        report.tellAfterwards ("The disc of " + volume.volumeName + " can't be installed, as its catalog information is missing or damaged.");

    return status;
}

ProcedureStatus VolumeInstall::store()
{
    report.say ("Updating database information...", "Current item");
    auto status = ProcedureStatus::Success;

    const bool isStored = Databasefunc::Instance()->inTransaction ([&]
    {
        // Asked again inside the transaction, so that a volume isn't stored twice. If it is there
        // by now, the status stays Success and nothing is written.
        if (isNew && ! isInCatalog())    // another thread or program may have brought the volume in meanwhile
            status = catalog.store ([&] (double fraction) { report.setProgress (fraction); });

        return status == ProcedureStatus::Success;
    });

    // A status other than Success tells why the storing stopped, so it is passed on. If the status
    // is Success but the transaction didn't go through, the result is Failed.
    return isStored || status != ProcedureStatus::Success ? status : ProcedureStatus::Failed;
}

// A catalog that is made anew gets its volumes back from these.
void VolumeInstall::keepCatalogDocument() const
{
    const auto folder = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("UpdatesXML");

    // The volume is already installed by now, so a failed copy is logged and doesn't change the
    // result of run().
    try
    {
        desktop::copyFile (catalogDocument, folder.getChildFile (catalogDocument.getFileName()), {});

        if (filterDocument.existsAsFile())
            desktop::copyFile (filterDocument, folder.getChildFile ("Filter").getChildFile (filterDocument.getFileName()), {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
    }
}
