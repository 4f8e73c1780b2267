/*
 * Finds links by which folders of previews lead to other places, asks the user about them, and
 * keeps what he accepts in the notes of desktop::foldersFromElsewhere. One path walks libraries on
 * disk, ranks the links found and shows them in boxes of five; keepOwnLinks takes the same walk
 * but notes the targets without a question. Another path starts from folders already noted as
 * installed or watched, and from the libraries themselves, and asks about those that lead
 * elsewhere by now. There a single refusal holds for all, while mayLeadOut can go on with a part.
 */
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/LookThrough.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FirstLines.h>
#include <platform/FileMode.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/UsersLinks.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <filesystem>

using juce::File;
using juce::String;
namespace fs = std::filesystem;

// What the user is shown of a link, and the place that is noted if he agrees.
struct LinkOut
{
    String link, target;
    File place;    // which the target is; no file: nobody knows
};

// Only names are compared, without a look at the disk. The folder itself counts as below, since it
// gives ".". An empty result, as for a relative place and an absolute folder, counts as outside.
static bool isBelow (const fs::path& place, const fs::path& folder)
{
    const auto path = place.lexically_relative (folder);
    return ! path.empty() && *path.begin() != "..";
}

// Whatever comes to lie there: first it goes up, no further than to the library, and then only down. The name of a folder before ".." can
// be that of another link one day, and where a link ends that leads nowhere yet nobody knows.
static bool staysWithin (const fs::path& library, const fs::path& link, const fs::path& target)
{
    // The target is split into its leading ".." and the rest. Another link on the way isn't
    // followed, as the walk comes to that one separately.
    const auto isUp = [] (const fs::path& name) { return name == ".."; };
    const auto down = std::find_if_not (target.begin(), target.end(), isUp);

    if (std::any_of (down, target.end(), isUp))
        return false;

    // An absolute target may name the library by the given path or by its real one. If /lib is a
    // link to /mnt/lib, the second test accepts /mnt/lib/x.
    if (target.is_absolute())
    {
        std::error_code error;
        return isBelow (target, library) || isBelow (target, fs::weakly_canonical (library, error));
    }

    // For /lib/a/b/link the folder is a/b, two names, so ../../c stays within and ../../../c
    // doesn't. Directly in the library it is ".", which would count as one name, hence the zero.
    const auto folder = link.parent_path().lexically_relative (library);
    return std::distance (target.begin(), down) <= (folder == "." ? 0 : std::distance (folder.begin(), folder.end()));
}

// Archives keep links, and whoever unpacks one owns them. What is installed in somebody else's library would replace the user's files
// behind such ones. One that leads nowhere today may do so tomorrow, and some have names that no text can hold.
static std::vector<LinkOut> findLinksOut (const File& library, const std::function<bool()>& goesOn)
{
    std::vector<LinkOut> links;
    std::error_code error;
    const auto asText = [] (const fs::path& path) { return String::fromUTF8 (path.c_str()); };
    const fs::path root (library.getFullPathName().toStdString());
    const auto look = [&] (const fs::path& link)
    {
        const bool isLibrary = link == root;    // what lies beside it isn't the library's, either
        const File named (asText (link));

        // Links to regular files aren't listed here; findFilesLinkedTo collects those for
        // keepOwnLinks. A link that reaches nothing goes on to the tests below, unless
        // leadsToArrived accepts it.
        if (! fs::is_symlink (link, error) || fs::is_regular_file (link, error)
             || (! fs::is_directory (link, error) && FolderMove::leadsToArrived (named, named)))
            return;

        const auto written = fs::read_symlink (link, error);

        if (! isLibrary && staysWithin (root, link, written))
            return;

        // A relative text counts from the folder where the link really lies, so the parent is
        // resolved before the join; an absolute text replaces the parent. In /lib, b/../c fails
        // staysWithin, but with an ordinary folder b it gives /lib/c, and is listed as written,
        // without a place.
        const auto target = fs::weakly_canonical (fs::weakly_canonical (link.parent_path(), error) / written, error);
        const bool isOutside = isLibrary || ! isBelow (target, fs::weakly_canonical (root, error));    // else it is so today
        links.push_back ({ asText (link), asText (isOutside ? target : written), isOutside ? File (asText (target)) : File() });
    };
    // The walk below doesn't return the folder it starts from.
    look (root);
    const auto nameUnknown = [&] (const File& folder) { links.push_back ({ folder.getFullPathName(), "what can't be looked at", {} }); };
    // By default links to directories aren't entered, so the walk stays in the library and can't
    // run in circles.
    fs::recursive_directory_iterator entry (root, fs::directory_options::skip_permission_denied, error);

    // Closed folders, and those at the deepest level, are named as unknown instead of entered.
    // Links are exempt, since they are looked at without being entered.
    for (; entry != fs::recursive_directory_iterator() && goesOn(); entry.increment (error))
        if (const File folder (asText (entry->path())); ! entry->is_symlink (error)
             && (desktop::isClosed (folder) || (entry.depth() == FolderMove::deepestWalk && folder.isDirectory())))
        {
            entry.disable_recursion_pending();
            nameUnknown (folder);
        }
        else
            look (entry->path());

    // A failed step puts the iterator at its end and leaves the error set. A library that doesn't
    // exist gives an error, too, but has nothing to name.
    if (error && library.isDirectory())    // it has ended early
        nameUnknown (library);

    return links;
}

// Each target once, with its first link, and those first that are nearest to the user's own folders: only some are shown at once. Whoever
// packed the libraries can have put any number of folders beside them, and links to those.
static std::vector<LinkOut> nearestToUser (const std::vector<LinkOut>& links, const std::vector<File>& libraries)
{
    const auto home = desktop::behindLinks (File::getSpecialLocation (File::userHomeDirectory));
    // With a library in /data/pack/lib, a target /data/pack/other came along and ranks last. A
    // parent that is the home folder, or holds it, doesn't count, or the user's own folders would
    // go to the end.
    const auto cameAlong = [&] (const LinkOut& link)
    {
        return std::ranges::any_of (libraries, [&] (auto& library)
        {
            const auto around = desktop::behindLinks (library.getParentDirectory());
            return link.place.isAChildOf (around) && around != home && ! home.isAChildOf (around);
        });
    };
    // As false sorts before true, each flag tells what puts a target further back. Then fewer
    // slashes win: /home/u/Music with three comes before /home/u/a/b with four.
    std::map<std::tuple<bool, bool, bool, int, String>, LinkOut> ranked;

    // A later link with the same key is dropped. The slash after the home folder keeps /home/u2
    // from passing for a part of /home/u.
    for (const auto& link : links)
        ranked.try_emplace ({ cameAlong (link), ! link.target.startsWith (home.getFullPathName() + "/"), ! link.place.exists(),
                              link.target.retainCharacters ("/").length(), link.target }, link);

    std::vector<LinkOut> nearest;
    std::ranges::transform (ranked, std::back_inserter (nearest), [] (auto& entry) { return entry.second; });
    return nearest;
}

static String tell (const String& link, const String& target)
{
    constexpr int longest = 120;
    return desktop::asShown (link, longest) + " to " + desktop::asShown (target, longest);
}

static String tell (const File& link, const File& target)    { return tell (desktop::asShown (link), desktop::asShown (target)); }

static constexpr int yes = 1, cancelled = 0;    // also "No" where there is no other button for that

// Those to which he agrees go from the list. He agrees to nothing that he hasn't seen.
static int askAbout (juce::StringArray& links, const String& whatTheyAre, const String& question, Utilities::ButtonsType buttons)
{
    constexpr int mostShown = 5;    // with the question, on a small screen

    // For 12 links there are boxes of 5, 5 and 2. Lines go only after a yes, so at another answer
    // the refused box and what follows it are still in the list, and the caller can tell how far
    // he agreed. An empty list gives yes without a box.
    for (; ! links.isEmpty(); links.removeRange (0, mostShown))
        if (const int answer = Utilities::showErrorMessageDialog (TzDialogNotification, whatTheyAre + ":\n\n" + firstLines (links, mostShown)
                                                                                            + "\n\n" + question, buttons);
            answer != yes)
            return answer;

    return yes;
}

static int askAbout (const File& place, juce::StringArray& links, WritesThere when)
{
    const auto whatTheyAre = "These links lead out of " + desktop::asShown (place)
                           + ". Korvane would write there, and replace what is in its way";
    // With two buttons No equals cancelled, and mayLeadOut returns false. With three only Cancel
    // does that, and No lets it go on with the links accepted so far.
    return when == WritesThere::now
        ? askAbout (links, whatTheyAre, "Do you want that? If not, you can remove them, or choose another folder.",
                    Utilities::kButtonsYesNoClicked)
        : askAbout (links, whatTheyAre, "Do you want that? With \"No\" the folder is used all the same, but nothing changes in those places.",
                    Utilities::kButtonsYesNoCancelClicked);
}

// Nothing: he has given up.
static std::optional<std::vector<LinkOut>> findLinksOut (const std::vector<File>& libraries)
{
    // There must be at least one library, as the first gives its name to the progress text. All
    // are walked before the ranking, so a target that several of them share is listed once.
    return lookThrough<std::vector<LinkOut>> (libraries[0], [libraries] (const std::function<bool()>& goesOn)
    {
        std::vector<LinkOut> links;

        for (const auto& library : libraries)
            std::ranges::move (findLinksOut (library, goesOn), std::back_inserter (links));

        return nearestToUser (links, libraries);
    });
}

// A link whose target nobody knows can be shown and accepted, but gives no place to note.
static std::vector<File> placesOf (const std::vector<LinkOut>& links)
{
    std::vector<File> places;

    for (const auto& link : links)
        if (link.place != File())
            places.push_back (link.place);

    return places;
}

// The result is passed through, so that callers can use it as their own: what couldn't be noted
// counts as not agreed.
static bool toldUnless (bool isNoted)
{
    if (! isNoted)
        Utilities::showErrorMessageDialog (TzDialogNotification, "It can't be noted to what you have agreed: "
                                                                     + FolderMove::tellNoRoomForNotes());
    return isNoted;
}

// What he has saved can be a link to a file that he keeps elsewhere, and is changed there. Others beside that aren't meant.
static std::vector<File> findFilesLinkedTo (const std::vector<File>& libraries, const std::function<bool()>& goesOn)
{
    std::set<File> files;

    for (const auto& library : libraries)
        for (const auto place = desktop::behindLinks (library);
             const auto& entry : juce::RangedDirectoryIterator (library, true, "*", File::findFiles, File::FollowSymlinks::no))
        {
            // What was found so far is dropped, as lookThrough returns nothing after a stop
            // anyway.
            if (! goesOn())
                return {};

            // Both sides are compared with their links resolved. Otherwise a library reached
            // through a link would make its own files look foreign.
            if (const auto file = entry.getFile(); file.isSymbolicLink() && file.existsAsFile())
                if (const auto target = desktop::behindLinks (file); ! target.isAChildOf (place))
                    files.insert (target);
        }

    return { files.begin(), files.end() };
}

// Walks the libraries twice, for links to folders and then for links to files. If he gives up in
// either walk, nothing is noted.
bool keepOwnLinks (const std::vector<File>& libraries)
{
    if (libraries.empty())
        return true;

    const auto links = findLinksOut (libraries);
    const auto files = ! links ? std::nullopt : lookThrough<std::vector<File>> (libraries[0], [=] (const std::function<bool()>& goesOn)
    {
        return findFilesLinkedTo (libraries, goesOn);
    });

    if (! files)
        return false;

    auto places = placesOf (*links);
    places.insert (places.end(), files->begin(), files->end());
    return toldUnless (desktop::foldersFromElsewhere::takeOver (libraries, places));
}

bool mayLeadOut (std::vector<File> libraries, WritesThere when)
{
    std::erase (libraries, File());
    auto links = findLinksOut (libraries);

    if (! links)
        return false;

    juce::StringArray closed;

    // One line for each link, in the same order and with repeats kept, as the number of lines left
    // over cuts the list below.
    for (const auto& link : *links)
        closed.add (tell (link.link, link.target));

    if (askAbout (libraries[0], closed, when) == cancelled)
        return false;

    // Accepted lines went from the front, so the accepted links are the first ones. If he accepts
    // two boxes of 12 links and refuses the third, 2 lines are left and 10 links stay.
    links->resize (links->size() - (size_t) closed.size());

    // Where the program makes them by itself, they are his own.
    const auto isOfOthers = [&, usual = desktop::Folders::maker()] (const File& library)
    {
        // Once a link is refused, even libraries in the usual folder are noted as those of others.
        return ! closed.isEmpty() || ! library.isAChildOf (usual);
    };
    // Libraries of others come first, his own last. The own ones are forgotten, and if there are
    // no others, nothing needs noting.
    const auto own = std::partition (libraries.begin(), libraries.end(), isOfOthers);
    desktop::foldersFromElsewhere::forget ({ own, libraries.end() });

    return own == libraries.begin()
        || toldUnless (desktop::foldersFromElsewhere::takeOver ({ libraries.begin(), own }, placesOf (*links)));
}

bool mayLeadOutOfVolume (const File& folder, const String& previewDiscId, WritesThere when)
{
    const bool isKnown = folder.isAChildOf (File (Utilities::getDefaultKorvane3CatalogPath()))
                      || MadeForVolume (previewDiscId).isInPlace (folder);
    // A known folder without such a note passes without a walk or a question.
    return (isKnown && ! desktop::foldersFromElsewhere::contain (folder))    // else he can have other links there now
        || mayLeadOut ({ folder }, when);
}

using FoldersMoved = std::map<File, juce::StringArray>;    // and what he is told of each

// He agrees to each link on the way, also to what else lies behind it.
static void add (FoldersMoved& moved, const File& folder)
{
    const auto tellPlace = [] (const File& place) { return tell (place, desktop::usersLinks::findPlace (place)); };
    // A folder that comes twice adds its lines again; areMovedByUser takes out the repeats.
    auto& links = moved[folder];

    for (const auto& link : desktop::usersLinks::findOthers (folder, desktop::usersLinks::toAll))
        links.add (tellPlace (link));

    // Each folder needs at least one line, or it would be agreed to without having been shown.
    if (links.isEmpty())
        links.add (tellPlace (folder));
}

// Without folders this is true and no box appears, because askAbout accepts an empty list.
static bool areMovedByUser (const FoldersMoved& folders)
{
    juce::StringArray shown;

    for (const auto& [folder, links] : folders)
        shown.addArray (links);

    shown.removeDuplicates (false);
    // Nothing is noted before the last box is accepted, so a refusal there also undoes the earlier
    // answers.
    const bool areHis = askAbout (shown, "Korvane has installed or found something in these folders, and they lead elsewhere by now",
                                  "Did you move them there yourself? Only then will Korvane replace and remove its files there.",
                                  Utilities::kButtonsYesNoClicked) == yes;

    if (! areHis)
        juce::Logger::writeToLog ("What lies there stays as it is: " + shown.joinIntoString (", "));

    // A folder needs both notes, and the first failure ends the loop.
    return areHis
        && std::ranges::all_of (folders, [] (auto& entry)
           {
               const auto& folder = entry.first;
               return toldUnless (desktop::usersLinks::agreeTo (folder)
                                  && desktop::foldersFromElsewhere::agreeTo (folder, desktop::usersLinks::findPlace (folder)));
           });
}

bool areLinksUsers (std::initializer_list<const desktop::MadeFiles*> notes, const std::function<bool (const File&)>& isMeant)
{
    FoldersMoved moved;

    for (const auto* made : notes)
        for (const auto& folder : made->findLedElsewhere())
            if (isMeant == nullptr || isMeant (folder))
                add (moved, folder);

    return areMovedByUser (moved);
}

bool areLibrariesUsers (const std::vector<File>& places)
{
    FoldersMoved moved;

    for (const auto& library : { File (Utilities::getDefaultKorvane3CatalogPath()), getTextureFolder(),
                                 getTextureFolder().getSiblingFile ("Grainblend"), getPatternFolder() })
    {
        // A place concerns a library if it is the library or lies in it. Without places each
        // library is tested.
        const auto holds = [&] (const File& place) { return place == library || place.isAChildOf (library); };

        if ((places.empty() || std::ranges::any_of (places, holds)) && library.isDirectory()
             && desktop::foldersFromElsewhere::tellWhyNot (library).isNotEmpty())
            add (moved, library);
    }

    return areMovedByUser (moved);
}

static constexpr const char* watchFolders = "watch folders";

void noteWatchFolder (const File& folder, bool isNew)
{
    desktop::MadeFiles noted (watchFolders);

    // A known folder isn't noted again unless it is new, or a link changed since then would pass
    // for what was agreed. One that doesn't answer, or isn't there, leaves the notes as they are.
    if ((isNew || ! noted.isPlaceNoted (folder)) && desktop::answers (folder) && folder.isDirectory())
        noted.notePlace (folder);
}

// A folder that was never noted has nothing to be compared with, and doesn't count as led
// elsewhere.
static bool isLedElsewhere (const desktop::MadeFiles& noted, const File& folder)
{
    return noted.isPlaceNoted (folder) && noted.leadsElsewhere (folder);
}

bool isWatchFolderElsewhere (const File& folder)    { return isLedElsewhere (desktop::MadeFiles (watchFolders), folder); }

bool isWatchFolderUsers (const File& folder)
{
    const desktop::MadeFiles noted (watchFolders);
    // The question covers only noted folders that are this one or lie around it, not his other
    // watch folders.
    return ! isLedElsewhere (noted, folder)
        || areLinksUsers ({ &noted }, [&] (auto& led) { return led == folder || folder.isAChildOf (led); });
}

bool mayWriteBehind (const std::vector<File>& folders, const File& place)
{
    // The parent is resolved but the last name is kept, so links are measured against the place
    // itself and not against where a link of that name leads.
    const auto around = desktop::behindLinks (place.getParentDirectory()).getChildFile (place.getFileName());    // it can be one, too
    std::map<File, File> links;

    for (const auto& folder : folders)
        if (folder.isSymbolicLink())
            if (const auto target = desktop::usersLinks::findPlace (folder); target != around && ! target.isAChildOf (around))
                links.emplace (folder, target);

    // The library may be one by now, or a folder around it.
    if (const auto library = place.getParentDirectory(); desktop::foldersFromElsewhere::tellWhyNot (library).isNotEmpty())
        links.emplace (library, desktop::behindLinks (library));

    juce::StringArray shown;

    for (const auto& [link, target] : links)
        shown.add (tell (link, target));

    const auto agreeTo = [] (auto& link) { return toldUnless (desktop::foldersFromElsewhere::agreeTo (link.first, link.second)); };
    // Each link must be accepted and noted. Without links this is true at once.
    return askAbout (place, shown, WritesThere::now) == yes && std::ranges::all_of (links, agreeTo);
}
