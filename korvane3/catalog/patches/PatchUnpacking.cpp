#include <korvane3/catalog/patches/PatchUnpacking.h>
#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/Holders.h>
#include <kit/files/RealFolders.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/InstallationSettings.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/Trash.h>
#include <platform/media/OpenedMovie.h>
#include <qffcodec/QFFileReader.h>
#include <toolkit/ForeignName.h>
#include <future>

using juce::File;
using juce::String;

[[noreturn]] static void refuse (const String& reason)    { throw desktop::Error (reason.toStdString()); }

void TzFontPatch::run()
{
    const desktop::StrangersFiles brought;
    removeWorkFolder();
    error.clear();
    bool isDone = false;

    try
    {
        if (! package.existsAsFile())
            refuse ("The file is missing.");

        makeWorkFolder();
        isDone = action == eFontInstallPatch ? patchFonts() : action == eEncipheredPackage ? unpackEnciphered() : ExtractAndUnzip();
    }
    catch (const desktop::Error& reason)
    {
        error = package.getFileName() + " could not be installed.\n" + String::fromUTF8 (reason.what());
        juce::Logger::writeToLog (error);
    }

    if (! isDone || action == eFontInstallPatch)
        removeWorkFolder();
}

void TzFontPatch::say (const String& message) const
{
    if (window != nullptr)
        window->setLeftMessage (message, 0);
}

bool TzFontPatch::goOn (double progress) const
{
    if (window != nullptr)
        window->setProgress (progress, 0);

    return ! threadShouldExit();
}

// Each patch gets a new folder: it is deleted later, with all that it holds. A patch's programs go on without us, so theirs stay a while.
// What a killed install has left there goes before anybody asks for room.
File TzFontPatch::getPrivateFolder()
{
    const auto folder = desktop::Folders::maker().getChildFile ("Patches");
    folder.createDirectory();

    for (auto& earlier : folder.findChildFiles (File::findDirectories, false, "*", File::FollowSymlinks::no))
        if (earlier.getLastModificationTime() < juce::Time::getCurrentTime() - juce::RelativeTime::days (2))
            desktop::removePrivateFolder (earlier);

    return folder;
}

void TzFontPatch::makeWorkFolder()
{
    auto path = getPrivateFolder().getChildFile ("XXXXXX").getFullPathName().toStdString();

    if (mkdtemp (path.data()) == nullptr)
        refuse ("There is no folder in which it may be unpacked.");

    workFolder = File (String::fromUTF8 (path.c_str()));
}

void TzFontPatch::removeWorkFolder()
{
    output = File();

    if (const auto folder = std::exchange (workFolder, File()); folder.isDirectory())
        desktop::removePrivateFolder (folder);
}

// Each archive holds a folder of its own name. A patch is found under any: browsers number what is fetched once more.
File TzFontPatch::UnZipFile (const File& archive, double from, double to)
{
    if (! desktop::Archive::unpack (archive, workFolder, true, [&] (double fraction) { return goOn (from + fraction * (to - from)); }))
        return {};

    const auto name = archive.getFileNameWithoutExtension();
    const auto folder = ForeignName (name).in (workFolder);
    const auto all = workFolder.findChildFiles (File::findDirectories, false, "*", File::FollowSymlinks::no);

    if (folder.isDirectory())
        return folder;

    if (action == eContainerPackage || all.size() != 1)
        refuse ("It lacks the folder " + name + ".");

    return all[0];
}

// The copy is tested, so that what was tested is what is unpacked.
bool TzFontPatch::copySigned (const File& archive, double shareOfProgress)
{
    if (! desktop::copyFile (package, archive, [&] (double fraction) { return goOn (fraction * shareOfProgress); }))
        return false;

    if (! desktop::isAuthentic (archive))
        refuse ("It was not made by Tessary, or has been changed since.");

    return true;
}

//---- Patches that bring a program

// The cipher's key is short and the same everywhere: only the signature says who made the package.
bool TzFontPatch::DecryptHeaderOfTheFile (const File& archive)
{
    constexpr int keyBytes = 4, blocks = 10;
    say ("Decrypting file...");

    if (! copySigned (archive, 0.8))
        return false;

    const auto key = installation::patchPackageKey().paddedRight (' ', keyBytes);
    const juce::BlowFish cipher (key.toRawUTF8(), keyBytes);
    desktop::makeWritable (archive, false);
    juce::FileInputStream in (archive);
    juce::MemoryOutputStream head;

    for (int i = 0; i < blocks && in.openedOk(); ++i)
    {
        auto left = (juce::uint32) in.readIntBigEndian(), right = (juce::uint32) in.readIntBigEndian();
        cipher.decrypt (left, right);
        head.writeIntBigEndian ((int) left);
        head.writeIntBigEndian ((int) right);
    }

    // What else was signed is no patch because somebody calls it one: deciphered, its beginning is spoiled.
    if (memcmp (head.getData(), "PK", 2) != 0)
        refuse ("It is no patch.");

    juce::FileOutputStream out (archive);

    if (! out.openedOk() || ! out.setPosition (0) || ! out.write (head.getData(), head.getDataSize())
         || (out.flush(), out.getStatus().failed()))
        refuse (archive.getFullPathName() + " could not be written.");

    return true;
}

bool TzFontPatch::unpackEnciphered()
{
    const auto archive = workFolder.getChildFile ("./" + package.getFileNameWithoutExtension() + ".zip");

    if (! DecryptHeaderOfTheFile (archive))
        return false;

    say ("Unzipping file...");

    output = UnZipFile (archive, 0.8, 1);
    archive.deleteFile();
    return output != File();
}

//---- Downloaded volumes

// The folders above "Korvane3" differ from part to part.
static void merge (const File& part, const File& volume)
{
    for (const auto& file : part.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
    {
        const auto path = "/" + file.getRelativePathFrom (part);
        const File target (volume.getFullPathName() + path.substring (juce::jmax (0, path.indexOfIgnoreCase ("/Korvane3/"))));
        target.getParentDirectory().createDirectory();
        desktop::move (file, target);
    }

    desktop::removePrivateFolder (part);
}

bool TzFontPatch::ExtractAndUnzip()
{
    say ("Extracting files...");
    QFFileReader container;
    std::vector<ForeignName> names;

    if (container.LoadFile (package.getFullPathName()))
        for (const auto& name : container.GetSourceFileNames())
            names.emplace_back (name);

    if (names.empty())
        refuse ("It is damaged, or holds nothing to install.");

    for (const auto& name : names)
        if (! name.isUsable() || ! name.text().containsChar ('.'))
            refuse ("It names the file " + name.text() + ".");

    const auto share = 1.0 / double (names.size());
    auto left = desktop::Archive::mostIn (double (package.getSize()));
    File volume;

    for (double done = 0; const auto& name : names)
    {
        const auto archive = name.in (workFolder);
        std::atomic<double> extracted { 0 };
        std::atomic<bool> isCancelled { false };

        auto extraction = std::async (std::launch::async, [&]
        {
            media::readersEndWhen = [&] { return isCancelled.load(); };
            return container.ExtractFileToLocation (name.text(), archive.getFullPathName(), QFFContentType::source, extracted, isCancelled,
                                                    true);
        });

        while (extraction.wait_for (std::chrono::milliseconds (20)) != std::future_status::ready)
            isCancelled = ! goOn (done + 0.3 * share * extracted);

        if (! extraction.get() && ! threadShouldExit())
            refuse (archive.getFullPathName() + " could not be written.");

        if (! threadShouldExit() && (left -= desktop::Archive::unpackedSize (archive)) < 0)
            refuse ("Its archives would take hundreds of times its own size.");

        const auto folder = threadShouldExit() ? File() : UnZipFile (archive, done + 0.3 * share, done + share);

        if (folder == File())
            return false;

        archive.deleteFile();
        done += share;

        if (volume == File())
            volume = folder;
        else if (folder != volume)
            merge (folder, volume);
    }

    output = volume;
    return true;
}

//---- Font collections

static File below (const File& folder, const String& path)
{
    const auto names = juce::StringArray::fromTokens (path, "/\\", {});
    const File file (folder.getFullPathName() + "/" + names.joinIntoString ("/"));

    if (names.contains ("..") || ! Utilities::liesWithin (file, folder))
        refuse ("It names the file " + path + ".");

    return file;
}

std::vector<TzFontPatch::FileInfo> TzFontPatch::ParseXmlForFileInfo (const File& runXml) const
{
    const auto root = xml::parseForeign (runXml);

    if (root == nullptr || ! xml::hasTag (*root, "product"))
        refuse ("Its instructions are damaged.");

    std::vector<FileInfo> operations;

    for (const auto* volume : root->getChildIterator())
    {
        const auto installed = volumeFolders[xml::attribute (*volume, "Id")];

        if (! xml::hasTag (*volume, "volume") || installed.isEmpty())
            continue;

        for (const auto* order : volume->getChildIterator())
        {
            const auto folder = xml::attribute (*order, "TargetLocation").equalsIgnoreCase ("shared")
                                    ? getPresetsFolder() : File (installed);
            const auto destination = [&] { return below (folder, xml::attribute (*order, "DestinationFile")); };

            if (xml::hasTag (*order, "Copy"))
                operations.push_back ({ eFileOpCopy, below (runXml.getParentDirectory(), xml::attribute (*order, "SourceFile")),
                                        destination(), File (installed).getFileName() });
            else if (xml::hasTag (*order, "Delete"))
                operations.push_back ({ eFileOpDelete, {}, destination(), File (installed).getFileName() });
        }
    }

    return operations;
}

// All instructions are read before the first is carried out. A copy takes the place of a file only when it is whole, and never of the
// user's.
bool TzFontPatch::patchFonts()
{
    say ("Copying Font files...");
    const auto archive = workFolder.getChildFile ("./" + package.getFileName());

    const auto folder = copySigned (archive, 0.2) ? UnZipFile (archive, 0.2, 0.5) : File();

    if (folder == File())
        return false;

    const auto operations = ParseXmlForFileInfo (folder.getChildFile ("run.xml"));

    MadeForAllVolumes shared;
    std::vector<String> patched { MadeForAllVolumes::name };

    for (const auto& folder : volumeFolders.getAllValues())
        patched.push_back ("volume " + File (folder).getFileName());

    std::set<String> asked;
    const Holders others (patched);    // downloads and other volumes use the same looks

    areLinksUsers ({ &shared });    // if not, what is there stays as it is

    for (double done = 0; const auto& [operation, source, destination, previewDiscId] : operations)
    {
        if (! goOn (0.5 + 0.5 * done++ / double (operations.size())))
            return false;

        MadeForVolume ofVolume (previewDiscId);

        if (asked.insert (previewDiscId).second && ! areLinksUsers ({ &ofVolume }))
            say ("Some fonts lie behind links, and stay as they are...");

        const bool isShared = shared.contains (destination);
        auto& made = isShared ? static_cast<desktop::MadeFiles&> (shared) : ofVolume;

        if (! made.mayWrite (destination) || (destination.existsAsFile() && others.isHeld (destination)))
        {
            juce::Logger::writeToLog (destination.getFullPathName() + " is the user's, or needed by others, and isn't patched");
            continue;
        }

        if (destination.existsAsFile())
            desktop::makeWritable (destination, false);

        // It may be of a volume that he has uninstalled, and kept.
        if (isShared && operation == eFileOpDelete && desktop::moveToTrash (destination))
        {
            shared.leave ({ destination });
            continue;
        }

        FilesOfOthers replaced (ofVolume);
        const juce::ScopeGuard bringingBack { [&] { replaced.bringBack (ofVolume, shared); } };    // unless it is kept
        desktop::NotedWrites noted (made);

        if (isShared)
            noted.makeWay = [&] (auto& written, auto& target)
            {
                return replaced.makeWay (written, target, true, others.findFormer (target));
            };

        if (operation == eFileOpCopy && source.existsAsFile())
            desktop::copyFile (source, destination, {});

        if (operation == eFileOpDelete && destination.existsAsFile() && ! made.remove (destination))
            refuse (destination.getFullPathName() + " could not be deleted.");

        replaced.keep();
    }

    return true;
}
