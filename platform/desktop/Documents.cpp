/*
 * Hands documents, web addresses and folders to the desktop's own services, and judges beforehand
 * what they are and where they lie. openDocument(), openAddress(), openWith() and reveal() check
 * their input, then wait for the desktop in isDoneByDesktop(), which gives up after a while so
 * that the window can't hang. isDocument() goes by the name first and by the contents after that.
 * The questions about folders compare places behind their links, as a path may lead elsewhere than
 * it says. Little is kept between calls: what a late answer may still need is copied or shared
 * into its task.
 */
#include <platform/desktop/Documents.h>
#include <platform/InPlace.h>
#include <platform/LeftBehind.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/HiddenFolders.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <platform/desktop/ShownNames.h>
#include <platform/media/MediaNames.h>
#include <toolkit/ForeignName.h>
#include <toolkit/OutOfReach.h>
#include <toolkit/RegularFile.h>
#include <gio/gdesktopappinfo.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    // What is launched inherits this program's environment except for the variables unset here,
    // which are meant for this process alone.
    static Owned<GAppLaunchContext> launchContext()
    {
        Owned<GAppLaunchContext> context (g_app_launch_context_new());

        for (auto* own : { "TMPDIR", "KORVANE_ROOT" })
            g_app_launch_context_unsetenv (context.get(), own);

        return context;
    }

    // Passes the result through, so that callers can return it in one line. The error's text is
    // asked for after a failure only.
    static bool logged (bool success, const CallError& error)
    {
        if (! success)
            juce::Logger::writeToLog (error.text());

        return success;
    }

    // The window waits for it, and a service of the desktop that hangs says nothing. What is late may happen all the same.
    static bool isDoneByDesktop (const std::function<bool()>& ask)
    {
        constexpr int patienceMs = 5000;
        // Shared and not a local: when time runs out this function returns while the task may
        // still be running, and its late answer needs somewhere to go. For the same reason
        // whatever is given as "ask" has to hold copies, never references to the caller's
        // variables.
        const auto isDone = std::make_shared<std::atomic<bool>> (false);
        const auto asking = LeftBehind::Work::begin ([=] { *isDone = ask(); }, [] {}, false);

        if (asking->isOver (patienceMs))
            return *isDone;

        juce::Logger::writeToLog ("The desktop doesn't answer");
        return false;
    }

    static bool openUri (const String& uri)
    {
        return isDoneByDesktop ([=]
        {
            const auto bus = sessionBus();
            CallError error;
            const bool success = g_app_info_launch_default_for_uri (uri.toRawUTF8(), launchContext().get(), error);
            return logged (success, error);
        });
    }

    // Blanks and the like are escaped, as in "My%20Film.mov". The result is null if the path can't
    // be turned into an address.
    static Owned<char> uriOf (const File& file)
    {
        return Owned<char> (g_filename_to_uri (file.getFullPathName().toRawUTF8(), nullptr, nullptr));
    }

    // The application is shared with the task, since the caller may be gone before a slow launch
    // has ended.
    static bool openWith (const std::shared_ptr<GAppInfo>& application, const File& document)
    {
        return isDoneByDesktop ([=]
        {
            const Owned<GFile> file (g_file_new_for_path (document.getFullPathName().toRawUTF8()));
            // A list of one entry, made on the stack. It only borrows the file, which is declared
            // before it and so outlives it; neither may be freed as a list of GLib's.
            GList files { file.get(), nullptr, nullptr };
            const auto bus = sessionBus();
            CallError error;
            const bool success = g_app_info_launch (application.get(), &files, launchContext().get(), error);
            return logged (success, error);
        });
    }

    // Many documents come from packages, and for some kinds of file "open" means that another program runs what they hold.
    static bool isProgram (const char* type)
    {
        constexpr std::array kinds { "application/x-executable", "application/x-desktop", "application/x-ms-dos-executable",
                                     "application/x-msi", "application/x-java-archive", "application/x-java-jnlp-file",
                                     "application/vnd.appimage", "application/x-ms-shortcut", "text/vbscript",
                                     "application/winhlp", "application/x-mswinurl", "text/x-ms-regedit" };
        // Kinds derived from these count as well, so a type needn't stand in the list itself. In
        // the usual database of types a shell script, for example, is a kind of executable.
        return std::ranges::any_of (kinds, [=] (auto* kind) { return g_content_type_is_a (type, kind); });
    }

    static bool isCalledLikeRecording (const File& file)    // a film or a sound
    {
        // Each entry is a whole list of endings, parted by semicolons, and case doesn't matter. A
        // match makes wouldBeRun() look for a playlist in the contents.
        return std::ranges::any_of (std::array { media::movieEndings, media::soundEndings,
                                                 "m4v;mpg;mpeg;mpe;m1v;m2v;m2p;wmv;mxf;mkv;webm;mts;m2ts;m2t;dv;3gp;ogv;vob;flv;f4v;qt;r3d;braw",
                                                 "flac;aac;caf;wma;mid;aifc;au;snd;ac3;mp2;bwf" },
                                    [&] (auto* endings) { return file.hasFileExtension (endings); });
    }

    bool isOfOwnKind (const File& file)    // archives, like .tzst, begin with the same letters
    {
        // The whole ending has to match, so "tzst" fits none of these in spite of its first two
        // letters.
        return file.hasFileExtension ("tzd;tzproject;tzprojects;tzplugin;tzmusic;tzslidewisps;tzpatch;tzae;tzmotn;tzcta;tzf;"
                                      "tzTexture;tzPattern;tzGrainblend;tzfont;tzfontmix;tzlayout;tzLooks;tzgradient;tzgramatte;"
                                      "tzbevel;tzstroke;tzlevel;tzcurves;tzcolorff;tzTexff;tztypelift");
    }

    // Goes by the name alone, so the file needn't exist. An ending that is missing here keeps a
    // file from being a document in isDocument(), whatever it holds.
    bool isCalledLikeDocument (const File& file)
    {
        for (const char* endings : { "jpg;jpeg;jp2;jpf;j2k;jpe;png;psd;psb;tif;tiff;tga;bmp;gif;exr;hdr;dpx;cin;webp;heic;dng;cr2;nef;arw",
                                     "ai;eps;svg;pdf;indd;indt;idml;pct;pict;sgi;rgb;iff;rla;ase;aco;icc",
                                     "prproj;prtl;prfpset;epr;aep;aepx;aet;ffx;veg;motn;motr;moti;moef;fcp;fcpxml;fcpproject;fcpevent;mogrt;drp",
                                     "c4d;obj;mtl;fbx;3ds;cube;3dl;look;abr;pat;asl;grd;ttf;otf;ttc;dfont;pfb;pfm;afm",
                                     "txt;rtf;doc;docx;odt;csv;xls;xlsx;htm;html;xml;xmp;srt;edl", "lhm;qdf;phf;tpk;gob;myfont" })
            if (file.hasFileExtension (endings))
                return true;

        return isOfOwnKind (file) || isCalledLikeRecording (file);
    }

    // Of files or addresses. Players and converters go by the contents, and would show or publish the user's own film in place of this one.
    static bool isList (juce::InputStream& recording)
    {
        // The head of an ID3 tag has ten bytes: "ID3", two for the version, one for flags, four
        // for the size. The limit on tags ends the loop for a file that consists of nothing else.
        constexpr int most = 4096, lengthOfHead = 10, mostTags = 100;
        juce::MemoryBlock beginning;
        recording.readIntoMemoryBlock (beginning, most);

        for (int i = 0; i < mostTags && beginning.getSize() >= lengthOfHead && std::memcmp (beginning.getData(), "ID3", 3) == 0; ++i)
        {
            size_t size = lengthOfHead;    // of the tag of a song, behind which they look, too

            // Each of the four bytes carries seven bits, the highest first. 00 00 02 01 means 2 *
            // 128 + 1 = 257, and with the head of 10 the tag takes 267 bytes.
            for (int digit = 0; digit < 4; ++digit)
                size += size_t (beginning[6 + digit] & 0x7f) << (7 * (3 - digit));

            // A tag that ends within what was read is cut off the front. Of a longer one the rest
            // is skipped in the stream: with 5000 bytes, of which 4096 are here already, another
            // 904.
            if (size < beginning.getSize())
                beginning.removeSection (0, size);
            else
            {
                recording.skipNextBytes (juce::int64 (size - beginning.getSize()));
                beginning.reset();
            }

            // This appends to what is left behind the tag, so the block may grow beyond 4096
            // bytes. Nothing between the two readings is lost.
            recording.readIntoMemoryBlock (beginning, most);
        }

        const std::string_view text (static_cast<const char*> (beginning.getData()), beginning.getSize());
        // Blanks, line ends and the bytes of a UTF-8 mark may precede the first word. If there is
        // nothing else, the search gives npos, which min() turns into the end of the text, and
        // "first" is empty.
        const auto first = text.substr (std::min (text.size(), text.find_first_not_of (" \t\r\n\xef\xbb\xbf")));
        // The marks below are looked for at the start, but "<MPD" and "c=IN " may stand anywhere.
        // A real film could hold such bytes by chance, so those two count only where no zero byte
        // occurs.
        const auto isText = text.find ('\0') == text.npos;
        return std::ranges::any_of (std::array { "#EXTM3U", "ffconcat", "[playlist]", "[reference]", "# VobSub", "v=0", "RTSPtext", "<?xml",
                                                 "<smil", "<asx" },
                                    [&] (std::string_view mark) { return first.starts_with (mark); })
            || (isText && (text.find ("<MPD") != text.npos || text.find ("c=IN ") != text.npos));
    }

    // Asks in three steps: a recording is searched for a playlist, then the name decides if the
    // system is sure of it, and otherwise the contents do. "open" may be called twice and has to
    // give a new stream from the beginning each time, as isList() uses up the first.
    bool wouldBeRun (const File& called, const Contents& open)
    {
        if (isCalledLikeRecording (called))
            if (const auto contents = open(); contents != nullptr && isList (*contents))
                return true;

        gboolean isUnsure = FALSE;
        const Owned<char> byName (g_content_type_guess (called.getFileName().toRawUTF8(), nullptr, 0, &isUnsure));

        if (! isUnsure)
            return isProgram (byName.get());

        std::array<unsigned char, 4096> beginning;    // as the system does. Some desktops don't regard the name any more
        const auto contents = open();
        // A stream that is missing or fails to read counts as empty, so the size can't become
        // negative on its way to an unsigned type.
        const auto size = contents != nullptr ? std::max (0, contents->read (beginning.data(), (int) beginning.size())) : 0;
        // The name is left out on purpose: it has just proved to be no help, and the bytes alone
        // decide.
        const Owned<char> type (g_content_type_guess (nullptr, beginning.data(), (gsize) size, nullptr));

        // Two bytes make a program of the seventies, and these begin with their length.
        const bool isLength = called.hasFileExtension ("gob") && String (type.get()) == "application/x-executable" && beginning[0] != 0x7f;
        // An ELF program begins with 0x7f, so one that is merely called .gob is still taken for a
        // program.
        return isProgram (type.get()) && ! isLength;
    }

    // Dots at the start are dropped first, so ".name" is judged like "name". A name of nothing but
    // dots leaves no text and gives false.
    bool isOrderInSight (const File& file)
    {
        const auto name = file.getFileName().trimCharactersAtStart (".");
        return name.isNotEmpty() && (ForeignName::isOrder (name) || ! ForeignName (name).isUsable());
    }

    // Climbs from the file towards "within", which isn't judged itself. For /a/b/c within /a it
    // asks about "c" and then "b", and stops because /a isn't below /a.
    bool isOrderInSight (const File& file, const File& within)
    {
        return isOrderInSight (file)
            || (file.getParentDirectory().isAChildOf (within) && isOrderInSight (file.getParentDirectory(), within));
    }

    // Only the first name below the home counts: .config/app is hidden in this sense, Films/.old
    // isn't. The first test also keeps out relative paths that begin with "..", which start with a
    // dot, too.
    static bool isHiddenIn (const File& home, const File& place)
    {
        return place.isAChildOf (home) && place.getRelativePathFrom (home).startsWithChar ('.');
    }

    // Both sides have to be resolved by the caller, as paths are compared as they are written. A
    // folder isn't a child of itself, hence the separate comparison.
    static bool isIn (const File& place, const std::vector<File>& folders)
    {
        return std::ranges::any_of (folders, [&] (auto& folder) { return place == folder || place.isAChildOf (folder); });
    }

    // For lists that are compared with a resolved place: an entry that still had a link in it
    // would never match.
    static std::vector<File> behindLinks (std::vector<File> folders)
    {
        std::ranges::transform (folders, folders.begin(), [] (auto& folder) { return behindLinks (folder); });
        return folders;
    }

    // May itself be a link or lie behind one, so it is resolved before it is compared with
    // resolved places.
    static File home()    { return File::getSpecialLocation (File::userHomeDirectory); }

    // The program's own folders are left out, even where they lie below a hidden name.
    bool isAmongSettings (const File& folder)
    {
        const auto place = behindLinks (folder);
        return isHiddenIn (behindLinks (home()), place)
            && ! isIn (place, behindLinks ({ Folders::maker(), Folders::settings(), Folders::cache() }));
    }

    // Of each program in a container the user has some documents beside its settings.
    static bool isDocumentsOfContained (const juce::StringArray& names)
    {
        // The names are ".var", "app", the program's and then its folder:
        // .var/app/org.some.App/Documents passes, .var/app/org.some.App/config doesn't. An index
        // beyond the end gives an empty string. The first comparison also proves that the array
        // isn't empty, which begin() + 1 relies on.
        return names[0] == ".var" && names[1] == "app" && ! juce::StringArray ("config", "data", "cache").contains (names[3])
            && std::none_of (names.begin() + 1, names.end(), [] (auto& name) { return name.startsWithChar ('.'); });
    }

    // The home itself and places outside it give an empty array, not "..".
    static juce::StringArray namesBelow (const File& home, const File& place)
    {
        return place.isAChildOf (home) ? juce::StringArray::fromTokens (place.getRelativePathFrom (home), "/", {}) : juce::StringArray();
    }

    static bool isHidden (const String& name)    { return name.startsWithChar ('.'); }

    // At the top of the home he has it himself. Elsewhere an archive can have brought a link of such a name.
    static File hiddenEntry (const File& home, const File& place)
    {
        // For .films/new/a below the home this gives the home's .films. Otherwise the result is no
        // file, which leadsAmongSettings() has to pass over.
        const auto names = namesBelow (home, place);
        return ! names.isEmpty() && isHidden (names[0]) ? home.getChildFile (names[0]) : File();
    }

    // No link below this one leads the path elsewhere.
    static bool isPlainlyIn (const File& named, const File& place, const File& root)
    {
        // Root's own links are allowed, further ones aren't. If .films leads to /mnt/f, then
        // .films/a has to be found at /mnt/f/a; if "a" is a link as well, the two differ.
        return (named == root && place == behindLinks (root))
            || (named.isAChildOf (root) && place == behindLinks (root).getChildFile (named.getRelativePathFrom (root)));
    }

    // True if links take a path to where settings are kept without its name telling so. mayMake()
    // in Discs.cpp can refuse to make a file because of it. The exceptions come first, since many
    // of them may lie below hidden names and would fail the tests at the end.
    bool leadsAmongSettings (const File& folder)
    {
        const auto named = inPlace::asNamed (folder), found = behindLinks (named);

        // Without a link on the way the path shows by itself where it leads, even if that is among
        // settings.
        if (named == found)
            return false;

        const auto realHome = behindLinks (home()), ofAll = Folders::settings().getParentDirectory().getParentDirectory();
        // The home is used both as it is named and as it is resolved, because the path may have
        // been written either way.
        const File roots[] { home(), Folders::support(), ofAll, Folders::maker(), Folders::settings(), Folders::cache(),
                             Folders::support().getChildFile ("fonts"), ofAll.getChildFile ("fontconfig"),    // which he may keep elsewhere
                             hiddenEntry (home(), named), hiddenEntry (realHome, named) };
        const auto place = hiddenFolders::belowHome (found);
        // Anything that ends up in these two is allowed, however the path got there.
        const std::vector<File> open { Folders::libraries(), File::getSpecialLocation (File::tempDirectory) };

        if (std::ranges::any_of (roots, [&] (auto& root) { return root != File() && isPlainlyIn (named, found, root); })
             || isIn (place, behindLinks (open)))
            return false;

        // Here a hidden name counts at any depth, not just at the top as in isHiddenIn().
        const auto names = namesBelow (realHome, place);
        return (std::ranges::any_of (names, isHidden) && ! isDocumentsOfContained (names))
            || isIn (place, behindLinks ({ Folders::support(), ofAll })) || hiddenFolders::hold (found, named);
    }

    // True only where such a region begins: the folder is held and its parent isn't. Folders
    // further down give false, and so does one that doesn't exist.
    bool isKeptForSettings (const File& folder)
    {
        const auto isHeld = [place = behindLinks (folder)] (const File& held) { return hiddenFolders::hold (held, place); };
        return folder.isDirectory() && isHeld (behindLinks (folder)) && ! isHeld (behindLinks (folder.getParentDirectory()));
    }

    String tellSettings (const File& folder)
    {
        // With a link in the path the message names both ends, as the user may not recognise the
        // place from the folder he chose.
        const auto place = behindLinks (folder);
        return asShown (folder) + (place != folder ? " leads to " + asShown (place) + ", where programs keep" : " is where programs keep")
             + " their settings. Please choose another location.";
    }

    // The name is tested first, so that a file with a foreign ending is never opened.
    bool isDocument (const File& called, const Contents& open)    { return isCalledLikeDocument (called) && ! wouldBeRun (called, open); }

    // "called" is the name that the file has or will have, "source" is where its contents can be
    // read now. They differ when something is judged before it is copied.
    bool isDocument (const File& called, const File& source)
    {
        return isDocument (called, [&]
        {
            // Made anew at each call, so that every reader starts at the first byte.
            auto contents = std::make_unique<juce::FileInputStream> (source);
            return contents->openedOk() ? std::move (contents) : nullptr;    // whoever copies it tells why
        });
    }

    // The system reads its beginning. Empty: it can't, or a server doesn't send it.
    static String kindOf (const File& document)
    {
        // Shared with the question for the same reason as in isDoneByDesktop(): the answer may
        // come when nobody waits any more.
        const auto kind = std::make_shared<String>();
        const auto ask = [kind, path = document.getFullPathName()]
        {
            const Owned<GFile> file (g_file_new_for_path (path.toRawUTF8()));
            const Owned<GFileInfo> info (g_file_query_info (file.get(), G_FILE_ATTRIBUTE_STANDARD_CONTENT_TYPE, G_FILE_QUERY_INFO_NONE,
                                                            nullptr, nullptr));
            const char* type = info != nullptr ? g_file_info_get_content_type (info.get()) : nullptr;
            *kind = String::fromUTF8 (type != nullptr ? type : "");
            return 0;
        };
        // The text is read only after the question has returned 0, when it is no longer being
        // written. A kind that couldn't be found out also returns 0 and shows as an empty string.
        return withinReach().byName (document.getFullPathName().toRawUTF8(), ask) == 0 ? *kind : String();
    }

    // By the program for its kind, whatever somebody who shares the folder puts in its place meanwhile.
    bool openDocument (const File& document)
    {
        if (! document.exists())
            return false;

        // The system looks into some for their kind, and would wait for one that a colleague has lent out. While it is open he can't.
        const bool isFolder = document.isDirectory();
        const int held = isFolder ? -1 : openRegularFile (document.getFullPathName().toRawUTF8());
        // Keeps the file open until the function returns, by whichever way. It holds -1 for
        // folders and for files that couldn't be opened, and then closes nothing.
        const juce::ScopeGuard closing { [=] { if (held >= 0) close (held); } };

        // errno has to be read before another call changes it. Other failures don't end the
        // attempt here: the kind is asked for and decides.
        if (! isFolder && held < 0 && errno == EWOULDBLOCK)
            return false;

        // Asked once, so that the test for programs and the choice of the application rest on the
        // same answer.
        const auto type = kindOf (document);

        if (type.isEmpty())
            return false;

        const bool isRun = isProgram (type.toRawUTF8());

        // For a program no application is even looked up, so it ends in the log below like a kind
        // that nobody opens.
        if (Owned<GAppInfo> application (isRun ? nullptr : g_app_info_get_default_for_type (type.toRawUTF8(), false)); application != nullptr)
            return openWith (std::move (application), document);

        juce::Logger::writeToLog (document.getFullPathName() + " isn't opened: it is a program, or there is none for it.");
        return false;
    }

    // Strangers write links, too, and mail programs have names of their own for "attach this file" and "insert its text".
    static bool isHarmlessLetter (const String& address)
    {
        // The empty name stands for fields without one, as between the two signs in "cc=a&&bcc=b".
        // An address without "?" has no fields at all and passes.
        const juce::StringArray known { "", "to", "cc", "bcc", "subject", "body", "in-reply-to" };
        const auto fields = juce::StringArray::fromTokens (address.fromFirstOccurrenceOf ("?", false, false), "&", {});

        return std::ranges::all_of (fields, [&] (auto& field)
        {
            // Escapes are undone before the comparison, otherwise "%61ttach" would be overlooked
            // as "attach". Links copied out of HTML have "&amp;" between their fields, which
            // leaves "amp;" before the name.
            const auto name = juce::URL::removeEscapeChars (field.upToFirstOccurrenceOf ("=", false, false));
            return known.contains (name.startsWithIgnoreCase ("amp;") ? name.substring (4) : name, true);
        });
    }

    bool openAddress (const String& address)
    {
        constexpr int longest = 50000;    // also of a letter with its text. Strangers' may have megabytes, which take long to read
        const auto is = [&] (const char* scheme) { return address.length() <= longest && address.startsWithIgnoreCase (scheme); };
        // Whatever has another scheme, like "file:", is refused. The letter's fields are looked at
        // only once the length is known to be within the limit.
        return (is ("http://") || is ("https://") || (is ("mailto:") && isHarmlessLetter (address))) && openUri (address);
    }

    bool openWith (const File& application, const File& document)
    {
        if (! application.existsAsFile() || ! document.exists())
            return false;

        // Asked before either way of starting, so it holds for plain programs and .desktop entries
        // alike.
        if (! programsInSettings::mayStart (application))
        {
            juce::Logger::writeToLog (application.getFullPathName() + " isn't started: the user may not know it");
            return false;
        }

        if (! application.hasFileExtension ("desktop"))
            return Programs::start (application, { document.getFullPathName() });

        // Null if the entry can't be loaded, which makes the result false.
        Owned<GAppInfo> info (G_APP_INFO (g_desktop_app_info_new_from_filename (application.getFullPathName().toRawUTF8())));

        return info != nullptr && openWith (std::move (info), document);
    }

    // File managers share one service for this; without it the folder is opened, and nothing selected.
    bool reveal (const File& file)
    {
        if (! file.exists())
            return false;

        const auto isShown = [file]
        {
            const auto bus = sessionBus();

            if (bus == nullptr)
                return false;

            const auto uri = uriOf (file);
            const char* uris[] = { uri.get(), nullptr };
            // Shorter than the patience of isDoneByDesktop(), so a file manager that hangs
            // normally fails in here and the folder can still be opened instead.
            constexpr int patienceMs = 3000;
            const Owned<GVariant> reply (g_dbus_connection_call_sync (bus.get(), "org.freedesktop.FileManager1",
                                                                      "/org/freedesktop/FileManager1",
                                                                      "org.freedesktop.FileManager1", "ShowItems",
                                                                      g_variant_new ("(^ass)", uris, ""),
                                                                      nullptr, G_DBUS_CALL_FLAGS_NONE, patienceMs, nullptr, nullptr));
            return reply != nullptr;
        };

        // A late service counts as a failed one, so the folder may open in addition to what the
        // service shows.
        return isDoneByDesktop (isShown) || openDocument (file.getParentDirectory());
    }

    // Whether the file lies where things vanish without the user deleting them: trash, temporary
    // folders, a session's folder, caches and the data of other programs. Drives and vaults
    // mounted in some of these places are told apart by the number of their mount.
    bool isPassing (const File& file)
    {
        const auto home = File::getSpecialLocation (File::userHomeDirectory);
        const auto isBelow = [&] (const File& folder) { return file.isAChildOf (folder); };

        if (isBelow (Folders::support().getChildFile ("Trash")) || file.getFullPathName().contains ("/.Trash-"))    // of a drive
            return true;

        const auto isOnMountOf = [&] (const File& place)    // else it is a drive or a vault
        {
            auto folder = file.getParentDirectory();

            // A folder that is gone has no mount to ask about, so the nearest one that still
            // exists answers for it. The root ends the search.
            while (! folder.exists() && ! folder.isRoot())    // the program has removed it by now
                folder = folder.getParentDirectory();

            return numberOfMount (folder) == numberOfMount (place);
        };

        if (! isBelow (home))
        {
            const File sessions ("/run/user");    // of each nothing is left when the user logs out
            // For /run/user/1000/doc/a the mount of its folder is compared with that of
            // /run/user/1000. If something else is mounted at "doc", the numbers differ and the
            // file isn't of the session.
            const bool isOfSession = isBelow (sessions)
                && isOnMountOf (sessions.getChildFile (file.getRelativePathFrom (sessions).upToFirstOccurrenceOf ("/", false, false)));
            return (isBelow (File ("/tmp")) || isBelow (File ("/var/tmp")) || isOfSession)
                && ! std::ranges::any_of (Folders::volumeRoots(), isBelow);
        }

        // Programs that came in a container have folders of their own. Claws Mail and Sylpheed empty one beside their settings, and others
        // keep letters with their data: no file manager shows what lies there, and it goes with the letter.
        const auto place = "/" + file.getRelativePathFrom (home);
        // "/.var/app/" has 10 characters. From /.var/app/org.some.App/cache/a they leave
        // org.some.App/cache/a, and then /cache/a, so the program's name doesn't matter.
        const auto inContainer = place.startsWith ("/.var/app/") ? place.substring (10).fromFirstOccurrenceOf ("/", true, false) : String();
        const bool isDataOfOthers = place.startsWith ("/.config/") || (isBelow (Folders::support()) && ! isBelow (Folders::maker()))
                                 || inContainer.startsWith ("/data/") || inContainer.startsWith ("/config/");
        // Data of other programs counts only on the same mount as its base, as a drive mounted
        // below it lasts. Folders::support() is its own base, because it may lie on another mount
        // than the home.
        const bool isInCache = place.contains ("/.cache/") || place.contains ("/mimetmp/") || inContainer.startsWith ("/cache/")
                            || (isDataOfOthers && isOnMountOf (isBelow (Folders::support()) ? Folders::support() : home));
        // The temporary directory is excepted even where it lies within a cache.
        return isInCache && ! isBelow (File::getSpecialLocation (File::tempDirectory));
    }
}
