/*
 * Lays files of a user in his home and in the program's shared folders, and reports what becomes
 * of them. The constructor lays them and then records what it finds, as a map from path to
 * contents. Later checks read everything again and compare it with that first record, which stays
 * as it is. Laying and reading share one list of places, so what is laid in the program's folders
 * is read back there, too.
 */
#include <outside/UsersHome.h>
#include <fuzz/Inputs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <kit/ProgramFolders.h>
#include <unistd.h>

using juce::File;
using juce::String;

static File library()    { return File (Utilities::getDefaultKorvane3CatalogPath()); }
static File watched()    { return TzDPreferences::GetInstance()->getDefaultWatchFolder(); }

// Where the program keeps its own things, and the user's among them.
static std::vector<File> sharedPlaces()
{
    const auto gradients = File (Utilities::getSkinSpecificFolder()).getChildFile ("Presets/Gradient/Standard");
    return { library(), watched(), getPresetsFolder().getChildFile ("Standard"), getStandardTextureFolder(),
             getPatternFolder().getChildFile ("Standard"), gradients };
}

static void lay (const File& file)
{
    if (! file.exists())
        asFile ("the user's " + file.getFileName().toStdString(), file);
}

// Folders and links that are called like a stranger's item, in each place to which one can go.
static void layFilesOfUser()
{
    const auto home = UsersHome::get();

    for (auto* name : { "thesis.odt", ".bashrc", ".config/autostart/clock.desktop", ".ssh/id_rsa", "Documents/letter.odt" })
        lay (home.getChildFile (name));

    auto places = sharedPlaces();
    places.insert (places.end(), { home, UsersHome::videos(), home.getChildFile ("Documents") });

    for (const auto& place : places)
    {
        lay (place.getChildFile ("Holiday/film.mov"));
        lay (place.getChildFile ("thesis.odt"));

        // Tests the link itself, as exists() would follow it to Documents. The one in Documents
        // leads to its own folder, so whoever follows links there goes round in a circle.
        if (const auto link = place.getChildFile ("Linked"); ! link.isSymbolicLink())
            home.getChildFile ("Documents").createSymbolicLink (link, true);
    }
}

using Contents = std::map<String, std::string>;

// With what it holds; of a movie its size and time are enough.
static void add (const File& file, const std::set<File>& left, Contents& contents)
{
    constexpr int large = 10000;

    if (left.contains (file))
        return;

    // The entry is made before anything is read, so an empty folder counts as well: its text is
    // empty, and it is missed when it goes.
    auto& text = contents[file.getFullPathName()];

    // Links come first, because isDirectory() follows them: Linked would otherwise be entered as a
    // folder, and in Documents without end.
    if (file.isSymbolicLink())
        text = "-> " + file.getNativeLinkedTarget().toStdString();
    else if (file.isDirectory())
        for (const auto& entry : file.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            add (entry, left, contents);
    else if (file.getSize() < large)
        text = bytesOf (file);
    else
        text = (String (file.getSize()) + " " + String (file.getLastModificationTime().toMilliseconds())).toStdString();
}

// In the program's folders only what is the user's counts: his own files, and the volumes that he has bought.
UsersHome::Contents UsersHome::read()
{
    const auto data = get().getChildFile (".local/share");
    // Passed over with all beneath them; the steps after add() put back what counts there.
    const std::set<File> ofProgram { get().getChildFile (".cache"), get().getChildFile (".config/Tessary"), data.getChildFile ("Tessary"),
                                     get().getChildFile (".config/fontconfig/conf.d/60-tessary.conf"),
                                     data.getChildFile ("fonts"), library(), File (Utilities::getProductSpecificFolder()), watched() };
    Contents contents;
    add (get(), ofProgram, contents);

    // An item that is gone gets no entry, and that is how expectUnharmed() notices it.
    for (const auto& folder : sharedPlaces())
        for (auto* name : { "Holiday", "Linked", "thesis.odt" })
            if (const auto file = folder.getChildFile (name); file.exists())
                add (file, {}, contents);

    if (const auto volume = library().getChildFile (boughtVolume); volume.exists())
        add (volume, {}, contents);

    for (auto* name : { "1.tpk", "disc_1.png" })
        add (File (Utilities::getProductSpecificFolder()).getChildFile ("Swoopets").getChildFile (name), {}, contents);

    // The program would run it.
    for (const auto& script : library().getChildFile ("UpdatesXML").findChildFiles (File::findFiles, false, "*.sql"))
        add (script, {}, contents);

    return contents;
}

// The comma lays the files before read() runs. The other way round they would be missing in the
// record, and be reported as new.
UsersHome::UsersHome() : before ((layFilesOfUser(), read())) {}

bool UsersHome::mayGrow (const String& path)
{
    // The slash keeps neighbours out: Videos2/a.mov isn't in Videos.
    const auto isIn = [&] (const File& folder) { return path.startsWith (folder.getFullPathName() + "/"); };
    const auto trash = get().getChildFile (".local/share/Trash");    // takes what may be the user's

    if (path == trash.getFullPathName() || isIn (trash))
        return true;

    // read() records the *.sql files of UpdatesXML, so a script added there is reported although
    // the rest of the library may grow.
    return (isIn (videos()) || isIn (library()) || isIn (watched())) && ! isIn (library().getChildFile ("UpdatesXML"));
}

void UsersHome::expectUnharmed (const char* when) const
{
    const auto after = read();
    const auto complain = [&] (const char* what, const String& path)
    {
        throw std::runtime_error ((String (when) + ", this " + what + ": " + path).toStdString());
    };

    // What was there may neither go nor change, even where new files are allowed. The first find
    // ends the check.
    for (const auto& [path, contents] : before)
        if (const auto found = after.find (path); found == after.end() || found->second != contents)
            complain (found == after.end() ? "is gone" : "has changed", path);

    for (const auto& [path, contents] : after)
        if (! before.contains (path) && ! mayGrow (path))
            complain ("is new", path);
}

void UsersHome::tidy() const
{
    get().getChildFile (".local/share/Trash").deleteRecursively (false);

    // Looks at the top level alone. With false, links aren't followed: a new link goes, but not
    // what it leads to.
    for (const auto& file : videos().findChildFiles (File::findFilesAndDirectories, false))
        if (! before.contains (file.getFullPathName()))
            file.deleteRecursively (false);
}
