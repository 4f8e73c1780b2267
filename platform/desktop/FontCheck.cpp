#include <platform/Error.h>
#include <platform/InPlace.h>
#include <platform/LeftBehind.h>
#include <platform/UnfinishedFile.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FontInstall.h>
#include <platform/media/ReadingProcess.h>
#include <toolkit/OutOfReach.h>
#include <toolkit/RegularFile.h>
#include <fontconfig/fontconfig.h>
#include <fontconfig/fcfreetype.h>
#include FT_ADVANCES_H
#include FT_COLOR_H
#include FT_MULTIPLE_MASTERS_H
#include FT_SFNT_NAMES_H
#include FT_TRUETYPE_IDS_H
#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H
#include <sys/mman.h>
#include <future>
#include <thread>
#include <sys/stat.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    // The libraries would wait for the writer of a named pipe. And they map the file: when somebody cuts it off meanwhile, as font editors do
    // that save it, the system ends the program. So they get a copy in memory. None: a server may keep back the rest, and half a font tells
    // nothing.
    static int openCopy (const File& font)
    {
        const int file = font.getSize() <= Fonts::largest ? openRegularFile (font.getFullPathName().toRawUTF8()) : -1;

        if (file < 0)
            return -1;

        const int copy = memfd_create ("font", MFD_CLOEXEC);
        std::vector<char> block (1 << 18);
        ssize_t size = 0;
        juce::int64 all = 0;
        bool isSound = copy >= 0;

        while (isSound && (size = withinReach().read (file, block.data(), block.size())) != 0)
            isSound = size > 0 && (all += size) <= Fonts::largest && UnfinishedFile::writeAll (copy, block.data(), size_t (size));

        withinReach().close (file);

        if (isSound || copy < 0)
            return copy;

        close (copy);
        return -1;
    }

    struct OpenFont
    {
        explicit OpenFont (const File& font) : handle (openCopy (font)) {}

        explicit OpenFont (const juce::MemoryBlock& contents) : handle (memfd_create ("font", MFD_CLOEXEC))
        {
            std::ignore = UnfinishedFile::writeAll (handle, contents.getData(), contents.getSize());
        }

        ~OpenFont()
        {
            if (handle >= 0)
                close (handle);
        }

        JUCE_DECLARE_NON_COPYABLE (OpenFont)

        const int handle;
        const std::string path = inPlace::behindHandle (handle).getFullPathName().toStdString();    // leads nowhere when there is none
    };

    static constexpr FT_Long mostFaces = 64;    // collections for East Asia have some dozens
    static constexpr int placeOfWeights = 16;   // in a face's flags: how many a variable font has

    // All lists of characters are read when a face is opened, and thousands of them can be the same one.
    static bool hasEndlessLists (const OpenFont& font)
    {
        constexpr double most = 256 << 20;    // bytes; those of East Asia have ten megabytes
        const auto number = [&] (juce::int64 at, size_t size)
        {
            std::array<juce::uint8, 4> bytes {};
            const bool isThere = pread (font.handle, bytes.data(), size, at) == (ssize_t) size;
            return isThere ? (juce::int64) (juce::ByteOrder::bigEndianInt (bytes.data()) >> (8 * (bytes.size() - size))) : 0;
        };
        const bool isCollection = number (0, 4) == 'ttcf';

        for (juce::int64 face = 0, faces = isCollection ? std::min<juce::int64> (mostFaces, number (8, 4)) : 1; face < faces; ++face)
        {
            const auto directory = isCollection ? number (12 + 4 * face, 4) : 0, end = directory + 12 + 16 * number (directory + 4, 2);

            for (auto table = directory + 12; table < end; table += 16)
                if (number (table, 4) == 'cmap' && double (number (table + 12, 4)) * double (number (number (table + 8, 4) + 2, 2)) > most)
                    return true;
        }

        return false;
    }

    // There may be other things that the library does again and again. So it has a thread of its own for it.
    static thread_local double secondsOfOpening = 0;
    static double secondsSpent()    { return secondsOfWork() + secondsOfOpening; }

    struct OpenFace
    {
        OpenFace (const std::string& path, FT_Long index)
        {
            const auto start = secondsOfWork();
            isTested = FT_Init_FreeType (&library) == 0;

            if (isTested && FT_New_Face (library, path.c_str(), index, &face) != 0)
                face = nullptr;

            seconds = secondsOfWork() - start;
        }

        ~OpenFace()
        {
            if (face != nullptr)
                FT_Done_Face (face);

            if (library != nullptr)
                FT_Done_FreeType (library);
        }

        JUCE_DECLARE_NON_COPYABLE (OpenFace)

        FT_Library library = nullptr;
        FT_Face face = nullptr;    // none: no program reads it
        bool isTested = false;
        double seconds = 0;
    };

    //---- Harm

    // For all faces and questions together, but for the drawing of letters, which has limits of its own. The window may wait meanwhile, for
    // one font after the other.
    class TimeOfFont
    {
    public:
        ~TimeOfFont()                     { secondsLeft -= juce::jlimit (0.0, secondsLeft, getSpent() - usual); }
        bool isOver() const               { return getSpent() > usual + secondsLeft; }
        void leaveOut (double seconds)    { start += seconds; }

    private:
        double getSpent() const           { return secondsOfWork() - start; }

        static constexpr double usual = 5, mostInAll = 20;    // honest ones need a second, also on a slow computer
        static inline thread_local double secondsLeft = mostInAll;
        double start = secondsOfWork();
    };

    // Letters are made of parts, and these of others again: a few bytes can stand for more than any program ever draws.
    class LetterParts
    {
    public:
        LetterParts (FT_Face f, const TimeOfFont& t) : face (f), time (t), counts ((size_t) std::max (0L, f->num_glyphs), unknown) {}

        bool areTooMany()
        {
            FT_ULong length = 0;

            if (FT_Load_Sfnt_Table (face, TTAG_glyf, 0, nullptr, &length) != 0)
                return false;

            for (size_t glyph = 0; glyph < counts.size(); ++glyph)
                if (time.isOver() || count ((FT_UInt) glyph, 0) > most)    // many can be the same long outline
                    return true;

            return false;
        }

    private:
        static constexpr int most = 4096, deepest = 16, unknown = -1;

        int count (FT_UInt glyph, int depth)
        {
            if (depth > deepest)
                return most + 1;

            if (glyph >= counts.size() || counts[glyph] != unknown)
                return glyph < counts.size() ? counts[glyph] : 1;

            int all = 1;

            for (const auto part : partsOf (glyph))
                if (all <= most)    // a letter may also be a part of itself
                    all += count (part, depth + 1);

            return counts[glyph] = all;
        }

        std::vector<FT_UInt> partsOf (FT_UInt glyph) const
        {
            std::vector<FT_UInt> parts;

            if (FT_Load_Glyph (face, glyph, FT_LOAD_NO_RECURSE) != 0 || face->glyph->format != FT_GLYPH_FORMAT_COMPOSITE)
                return parts;

            for (FT_UInt i = 0; i < face->glyph->num_subglyphs; ++i)
            {
                FT_Int part, first, second;
                FT_UInt flags;
                FT_Matrix matrix;

                if (FT_Get_SubGlyph_Info (face->glyph, i, &part, &flags, &first, &second, &matrix) == 0)
                    parts.push_back ((FT_UInt) part);
            }

            return parts;
        }

        const FT_Face face;
        const TimeOfFont& time;
        std::vector<int> counts;
    };

    // The outlines of many fonts are small programs, and a few bytes of those can run for seconds with each letter. Letters that look
    // painted by hand have up to 30,000 points, for which a slow computer needs some milliseconds. The window may wait meanwhile, for one
    // font after the other.
    static bool takesTooLong (FT_Face face, TimeOfFont& time)
    {
        constexpr double mostOfOne = 0.25, usualMost = 0.01, usualOfAll = 1, mostInAll = 20;
        static thread_local double secondsLeft = mostInAll;
        const auto mostOfAll = usualOfAll + secondsLeft;
        double all = 0;
        const juce::ScopeGuard taken { [&]
        {
            secondsLeft -= juce::jlimit (0.0, secondsLeft, all - usualOfAll);
            time.leaveOut (all);
        } };
        FT_Set_Pixel_Sizes (face, 0, 16);

        for (FT_Long glyph = 0; glyph < face->num_glyphs; ++glyph)
        {
            const auto start = secondsOfWork();
            FT_Load_Glyph (face, FT_UInt (glyph), FT_LOAD_NO_BITMAP | FT_LOAD_NO_AUTOHINT);
            const auto own = secondsOfWork() - start;
            all += own;

            if (own > mostOfOne || all > std::min (mostOfAll, mostOfOne + usualMost * double (glyph)))
                return true;
        }

        return false;
    }

    // Letters can be pictures as well, or several letters one over the other, each in its colour. Whoever shows one unpacks or draws all that.
    static bool areTooColourful (FT_Face face, const TimeOfFont& time)
    {
        constexpr unsigned longestSide = 2048, mostLayers = 500;
        constexpr FT_Int32 justSizes = FT_LOAD_COLOR | FT_LOAD_BITMAP_METRICS_ONLY | FT_LOAD_NO_HINTING;

        if (! FT_HAS_COLOR (face))
            return false;

        for (FT_UInt glyph = 0; glyph < (FT_UInt) face->num_glyphs; ++glyph)
        {
            FT_LayerIterator layers {};
            FT_UInt part = 0, colour = 0;

            if (FT_Get_Color_Glyph_Layer (face, glyph, &part, &colour, &layers) != 0 && layers.num_layers > mostLayers)
                return true;
        }

        for (FT_Int size = 0; size < face->num_fixed_sizes; ++size)
            for (FT_UInt glyph = 0; FT_Select_Size (face, size) == 0 && glyph < (FT_UInt) face->num_glyphs; ++glyph)
                if (time.isOver() || (FT_Load_Glyph (face, glyph, justSizes) == 0 && face->glyph->format == FT_GLYPH_FORMAT_BITMAP
                                               && std::max (face->glyph->bitmap.width, face->glyph->bitmap.rows) > longestSide))
                    return true;

        return false;
    }

    // Before a program draws anything, the system describes all fonts to it, by their names, weights and characters. Many of these can be
    // the same few bytes, for which that takes hours.
    class Description
    {
    public:
        static constexpr double longest = 20;

        explicit Description (const TimeOfFont& t, double most = longest) : time (t), mostSeconds (most) {}

        bool takesTooLong (FT_Face face)    // together with those before it
        {
            constexpr int mostNames = 10000, mostWeights = 2000;
            constexpr double mostLetters = 1 << 22;
            const auto ownWeights = face->style_flags >> placeOfWeights;
            addNames (face);
            weights += ownWeights;
            return names > mostNames || letters > mostLetters || weights > mostWeights
                || (ownWeights > 0 && LetterParts (face, time).areTooMany()) || ! canListCharacters (face);
        }

    private:
        void addNames (FT_Face face)
        {
            constexpr FT_ULong head = 6, record = 12, numberAt = 2, lengthAt = 8, most = 0xffff;
            FT_ULong size = 0;

            if (FT_Load_Sfnt_Table (face, TTAG_name, 0, nullptr, &size) != 0 || size < head)
                return;

            std::vector<FT_Byte> table (std::min (size, head + record * most));
            size = table.size();

            if (FT_Load_Sfnt_Table (face, TTAG_name, 0, table.data(), &size) != 0)
                return;

            const auto number = juce::ByteOrder::bigEndianShort (table.data() + numberAt);
            names += number;

            for (size_t i = 0, at = head; i < number && at + record <= table.size(); ++i, at += record)
                letters += juce::ByteOrder::bigEndianShort (table.data() + at + lengthAt);
        }

        // With their widths, for which some have to be put together: those of fonts with several weights, for each weight. There are a
        // million at most, but a font can list them again and again.
        bool canListCharacters (FT_Face face)
        {
            constexpr int mostCharacters = 1 << 22;
            constexpr FT_Int32 howItIsAsked = FT_LOAD_IGNORE_GLOBAL_ADVANCE_WIDTH | FT_LOAD_NO_SCALE | FT_LOAD_NO_HINTING;
            const auto ownWeights = face->style_flags >> placeOfWeights;
            const auto start = secondsOfWork();
            const auto spent = [&] { return (secondsOfWork() - start) * double (1 + ownWeights); };
            FT_Set_Named_Instance (face, ownWeights > 0 ? 1 : 0);

            for (FT_Int i = 0; i < face->num_charmaps; ++i)
            {
                FT_UInt glyph = 0;
                FT_Fixed width = 0;
                FT_Set_Charmap (face, face->charmaps[i]);

                for (auto character = FT_Get_First_Char (face, &glyph); glyph != 0; character = FT_Get_Next_Char (face, character, &glyph))
                {
                    FT_Get_Advance (face, glyph, howItIsAsked, &width);

                    if (++characters > mostCharacters || (characters % 8 == 0 && (seconds + spent() > mostSeconds || time.isOver())))
                        return false;
                }

                if (time.isOver())    // there may be none in any
                    return false;
            }

            seconds += spent();
            FT_Set_Named_Instance (face, 0);
            return true;
        }

        const TimeOfFont& time;
        const double mostSeconds;
        int names = 0, characters = 0;
        long weights = 0;
        double letters = 0, seconds = 0;
    };

    // Asks one face after the other, until one has some harm.
    static String findInFaces (const OpenFont& font, double mostSeconds, const std::function<String (FT_Face)>& findHarm)
    {
        static std::atomic<int> left { 0 };
        constexpr int mostLeft = 16;    // more than of archives: the user's own fonts are opened, too
        auto secondsLeft = std::min (mostSeconds, Fonts::longestOpening);

        if (hasEndlessLists (font))
            return "Its characters take too long to list.";

        for (FT_Long index = 0, count = 1; index < count; ++index)
        {
            if (left >= mostLeft)
                return "The program is still busy with others that take too long to open.";

            using Face = std::unique_ptr<OpenFace>;
            const auto open = LeftBehind::makeWithin<Face> (secondsLeft, left, [path = font.path, index]
            {
                return std::make_unique<OpenFace> (path, index);
            });
            const auto spent = open ? (*open)->seconds : secondsLeft;
            secondsOfOpening += spent;
            secondsLeft -= spent;

            if (secondsLeft <= 0)
                return "It takes too long to open.";

            if (! (*open)->isTested)
                return "It can't be tested.";

            const auto face = (*open)->face;

            if (face == nullptr)
                continue;

            count = face->num_faces;

            if (count > mostFaces)
                return "It has " + String ((juce::int64) count) + " faces.";

            if (const auto harm = findHarm (face); harm.isNotEmpty())
                return harm;
        }

        return {};
    }

    static bool canBeDescribed (const OpenFont& font, double mostSeconds)
    {
        const TimeOfFont time;
        Description all (time, mostSeconds);
        return findInFaces (font, mostSeconds, [&] (FT_Face face)
        {
            return all.takesTooLong (face) ? "It takes too long to list." : "";
        }).isEmpty();
    }

    static String findHarmIn (const OpenFont& font)
    {
        TimeOfFont time;
        Description all (time);
        return findInFaces (font, Description::longest, [&] (FT_Face face) -> String
        {
            return all.takesTooLong (face)               ? "Its names and characters take too long to list."
                 : LetterParts (face, time).areTooMany() ? "One of its letters has too many parts."
                 : areTooColourful (face, time)          ? "Its letters have too many colours, or are too large pictures."
                 : takesTooLong (face, time)             ? "Its letters take too long to draw." : "";
        });
    }

    static String findHarmOfOpening (const OpenFont& font)
    {
        return findInFaces (font, Description::longest, [] (FT_Face) { return String(); });
    }

    // Another process tries it first: the font may have means against the libraries that nobody has thought of. None: there is none.
    static std::optional<String> findHarmElsewhere (juce::InputStream& file, bool isOnlyOpened)
    {
        struct Question
        {
            double longestOpening;
            bool isOnlyOpened;
        };
        using Process = media::ReadingProcess;
        using Text = std::array<char, 256>;

        const auto process = file.getTotalLength() > Fonts::largest ? nullptr : Process::begin ([] (const Process::Program& program)
        {
            const auto contents = program.readFile();
            program.serve<Question> ([&] (const Question& question)
            {
                Fonts::longestOpening = question.longestOpening;
                const OpenFont font (contents);
                Text harm {};
                (question.isOnlyOpened ? findHarmOfOpening (font) : findHarmIn (font)).copyToUTF8 (harm.data(), harm.size());
                return harm;
            });
        }, file);

        if (process == nullptr)
            return {};

        try
        {
            auto text = process->ask<Text> (Question { Fonts::longestOpening, isOnlyOpened });
            text.back() = 0;    // whatever the font has made of its reader
            const auto harm = String::fromUTF8 (text.data());

            if (harm.isNotEmpty())
                process->end();

            return harm;
        }
        catch (const media::Error&)
        {
            return "It takes too much time or memory, or ends whoever reads it.";
        }
    }

    String Fonts::findHarm (const File& font)
    {
        const auto file = font.createInputStream();
        const auto harm = file != nullptr ? findHarmElsewhere (*file, false) : std::nullopt;
        return harm ? *harm : findHarmIn (OpenFont (font));
    }

    bool Fonts::canBeOpened (const juce::MemoryBlock& contents)
    {
        juce::MemoryInputStream file (contents, false);
        const auto harm = findHarmElsewhere (file, true);
        return (harm ? *harm : findHarmOfOpening (OpenFont (contents))).isEmpty();
    }

    //---- Families

    struct PatternEnd    { void operator() (FcPattern* pattern) const    { FcPatternDestroy (pattern); } };
    struct SetEnd        { void operator() (FcFontSet* set) const        { FcFontSetDestroy (set); } };
    struct ObjectsEnd    { void operator() (FcObjectSet* set) const      { FcObjectSetDestroy (set); } };

    static juce::StringArray textsIn (const FcPattern* font, const char* key)
    {
        juce::StringArray texts;
        FcChar8* text = nullptr;

        for (int i = 0; FcPatternGetString (font, key, i, &text) == FcResultMatch; ++i)
            texts.add (String::fromUTF8 (reinterpret_cast<const char*> (text)));

        return texts;
    }

    // Programs find a family whatever the case of its letters, and with or without blanks. For the system some are the same that look
    // alike, as the long s and the usual one.
    static String comparable (const String& family, bool inOneWord = true)
    {
        const std::unique_ptr<FcChar8, decltype (&free)> folded (FcStrDowncase ((const FcChar8*) family.toRawUTF8()), free);
        return String::fromUTF8 ((const char*) folded.get()).removeCharacters (inOneWord ? " " : "");
    }

    // And some with or without hyphens
    static String withoutHyphens (const String& family)    { return comparable (family).removeCharacters ("-"); }

    // Single weights name the family that they belong to as well. What has only one is no weight of another.
    static void addFamiliesOfTheirOwn (const std::set<String>& ofFont, std::set<String>& all)
    {
        for (const auto& family : ofFont)
            if (std::ranges::none_of (ofFont, [&] (auto& other) { return other != family && family.startsWith (other); }))
                all.insert (withoutHyphens (family));
    }

    // What came from elsewhere than this program. Read once: the toolkit doesn't notice new fonts either.
    struct SystemFonts
    {
        explicit SystemFonts (const String& ours)
        {
            const std::unique_ptr<FcPattern, PatternEnd> any (FcPatternCreate());
            const std::unique_ptr<FcObjectSet, ObjectsEnd> wanted (FcObjectSetBuild (FC_FAMILY, FC_FILE, FC_STYLE, FC_FULLNAME,
                                                                                             FC_POSTSCRIPT_NAME, nullptr));
            const std::unique_ptr<FcFontSet, SetEnd> fonts (FcFontList (nullptr, any.get(), wanted.get()));

            for (int i = 0; fonts != nullptr && i < fonts->nfont; ++i)
                if (const auto file = textsIn (fonts->fonts[i], FC_FILE)[0]; ! file.startsWith (ours))
                {
                    files.insert (file.fromLastOccurrenceOf ("/", false, false));

                    std::set<String> ofFont;

                    for (const auto& family : textsIn (fonts->fonts[i], FC_FAMILY))
                    {
                        ofFont.insert (comparable (family));
                        fileOfFamily.try_emplace (comparable (family), file);
                    }

                    addFamiliesOfTheirOwn (ofFont, familiesOfTheirOwn);
                    families.merge (ofFont);
                    addNamesTo (names, fonts->fonts[i]);
                }
        }

        // For its list the system opens each font that is new to it, and one on a server may never be sent. None: it has no list yet.
        static const SystemFonts* find()
        {
            constexpr std::chrono::minutes longest (1);
            static const auto begun = std::chrono::steady_clock::now();
            static const auto reading = []
            {
                std::packaged_task<SystemFonts()> task ([ours = findOurs()] { return SystemFonts (ours); });
                auto result = task.get_future().share();
                std::thread (std::move (task)).detach();    // it may work for longer than the program lives
                return result;
            }();
            const bool holdsUpWindow = asksForReach || juce::MessageManager::existsAndIsLockedByCurrentThread();
            const auto patience = holdsUpWindow ? std::chrono::milliseconds (longestCallMs) : longest;
            return reading.wait_until (begun + patience) == std::future_status::ready ? &reading.get() : nullptr;
        }

        // For whoever would put another font in their place if there were none.
        static const SystemFonts& get()
        {
            if (const auto* fonts = find())
                return *fonts;

            throw Error ("The system has not listed its fonts yet.");
        }

        // Some fonts have nothing but their style for a whole name.
        static void addNamesTo (std::set<String>& names, const FcPattern* font)
        {
            const auto styles = textsIn (font, FC_STYLE);

            for (auto* key : { FC_FAMILY, FC_FULLNAME, FC_POSTSCRIPT_NAME })
                for (const auto& name : textsIn (font, key))
                    if (! styles.contains (name, true))
                        names.insert (withoutHyphens (name));
        }

        // What this program has installed counts as nobody's.
        static String findOurs()    { return Folders::support().getChildFile ("fonts/Tessary").getFullPathName(); }    // and "-session"

        const juce::Time asked = juce::Time::getCurrentTime();
        std::set<String> files, familiesOfTheirOwn;
        std::map<String, String> fileOfFamily;    // the path of any

        // Whole ones, by which some programs look for a font, and those that stand for a kind of fonts in web pages and other documents
        std::set<String> names { "cursive", "fantasy", "uisansserif", "uiserif", "uimonospace", "uirounded", "applesystem",
                                 "blinkmacsystemfont", "sansserif", "monospaced", "dialog", "dialoginput" };
        std::set<String> families { "sans", "sans-serif", "serif", "mono", "monospace", "system-ui",    // these stand for any of a kind
                                    "<sans-serif>", "<serif>", "<monospaced>" };                        // and these in the toolkit
    };

    bool Fonts::hasSystemFile (const String& fileName)
    {
        const auto* fonts = SystemFonts::find();
        return fonts != nullptr && fonts->files.contains (fileName);
    }

    static bool isOfFace (FT_UShort id)
    {
        return id == TT_NAME_ID_FULL_NAME || id == TT_NAME_ID_PS_NAME || id == TT_NAME_ID_MAC_FULL_NAME;
    }

    // Some programs look for these first, as those that write subtitles. Usually they are the font's family and a style. More than the family
    // could be another one: "Arial" of the family "Ari".
    static void addFamiliesNamedIn (const std::set<String>& ofFaces, std::set<String>& families)
    {
        constexpr int mostWords = 6;
        const auto inOneWord = [] (const String& name) { return withoutHyphens (name).toStdString(); };
        std::set<std::string, std::less<>> own;    // there can be thousands of both

        for (const auto& family : families)
            own.insert (inOneWord (family));

        const auto lengthOfFamilyIn = [&] (const std::string& name)
        {
            for (auto length = name.size(); length > 0; --length)
                if (own.contains (std::string_view (name).substr (0, length)))
                    return length;

            return size_t();
        };

        for (const auto& name : ofFaces)
        {
            const auto known = lengthOfFamilyIn (inOneWord (name));
            auto words = juce::StringArray::fromTokens (name, " -", {});

            for (words.removeRange (mostWords, words.size()); ! words.isEmpty(); words.remove (words.size() - 1))
                if (const auto beginning = words.joinIntoString (" "); inOneWord (beginning).size() > known)
                    families.insert (beginning);

            if (inOneWord (name).size() > known)
                families.insert (name);
        }

        families.erase (String());
    }

    static std::unique_ptr<FcPattern, PatternEnd> describe (const OpenFont& font, unsigned face, int& count)
    {
        return std::unique_ptr<FcPattern, PatternEnd> (FcFreeTypeQuery (reinterpret_cast<const FcChar8*> (font.path.c_str()), face, nullptr,
                                                                        &count));
    }

    // Of these each family can have some, also in files of their own.
    static bool isUsualStyle (const String& style)
    {
        auto left = style.toLowerCase();

        for (auto* part : { "extra", "ultra", "semi", "demi", "thin", "hairline", "light", "book", "regular", "normal", "text", "medium",
                            "bold", "black", "heavy", "condensed", "compressed", "narrow", "expanded", "extended", "wide", "italic",
                            "oblique" })
            left = left.replace (part, {});

        return left.trimCharactersAtStart (" -").isEmpty();
    }

    // The face itself, and each weight that a variable font names
    static void forEachWeight (const OpenFont& font, unsigned index, const std::function<void (FcPattern*, bool isNamed)>& use)
    {
        const OpenFace open (font.path, (FT_Long) index);
        const auto named = open.face != nullptr ? unsigned (open.face->style_flags) >> placeOfWeights : 0;
        int count = 0;

        for (unsigned weight = 0; weight <= named; ++weight)
            if (const auto described = describe (font, index | weight << placeOfWeights, count))
                use (described.get(), weight > 0);
    }

    // The system puts some together of the family and the style.
    static void addNamesOfSystem (const OpenFont& font, unsigned index, std::set<String>& names)
    {
        forEachWeight (font, index, [&] (FcPattern* weight, bool isNamed)
        {
            if (! isNamed || ! isUsualStyle (textsIn (weight, FC_STYLE)[0]))
                for (auto* key : { FC_FULLNAME, FC_POSTSCRIPT_NAME })
                    for (const auto& name : textsIn (weight, key))
                        names.insert (name);
        });
    }

    // A font can have one name for each system, language and encoding, and not all programs read the same one. A stranger can choose them
    // as he likes.
    static void addNamesForOthers (const OpenFont& font, unsigned index, FcPattern* described, bool alsoOfFaces)
    {
        const OpenFace open (font.path, (FT_Long) index);
        constexpr FT_UInt longest = 512;    // no menu shows such a name
        std::set<String> names, others;    // the second ones also tell the style
        FT_SfntName name {};

        if (open.face == nullptr)
            return;

        // It has a question mark for each letter of most scripts.
        if (const String family (open.face->family_name); ! family.containsChar ('?'))
            names.insert (family);

        for (FT_UInt i = 0; i < FT_Get_Sfnt_Name_Count (open.face) && FT_Get_Sfnt_Name (open.face, i, &name) == 0; ++i)
            if (name.string_len <= longest
                 && (name.name_id == TT_NAME_ID_FONT_FAMILY || name.name_id == TT_NAME_ID_TYPOGRAPHIC_FAMILY
                      || name.name_id == TT_NAME_ID_WWS_FAMILY || isOfFace (name.name_id)))
            {
                String inBytes, inPairs;

                for (FT_UInt at = 0; at < name.string_len; ++at)
                {
                    if (name.string[at] != 0)
                        inBytes << (juce::juce_wchar) name.string[at];

                    if (at % 2 == 1 && name.string_len % 2 == 0)
                        inPairs << (juce::juce_wchar) (name.string[at - 1] << 8 | name.string[at]);
                }

                (isOfFace (name.name_id) ? others : names).insert ({ inBytes, inPairs });
            }

        names.erase (String());

        if (alsoOfFaces)
        {
            addNamesOfSystem (font, index, others);
            addFamiliesNamedIn (others, names);
        }

        for (const auto& one : names)
            FcPatternAddString (described, FC_FAMILY, reinterpret_cast<const FcChar8*> (one.toRawUTF8()));
    }

    static void forEachFace (const OpenFont& open, double mostSeconds, const std::function<void (FcPattern*, bool isVariable)>& use,
                             bool alsoNamesOfFaces = false)
    {
        constexpr unsigned asVariable = 0x8000u << 16;
        int count = canBeDescribed (open, mostSeconds) ? 1 : 0;

        for (unsigned index = 0; (int) index < count && (int) index < mostFaces; ++index)
            if (const auto face = describe (open, index, count))
            {
                addNamesForOthers (open, index, face.get(), alsoNamesOfFaces);
                use (face.get(), describe (open, index | asVariable, count) != nullptr);
            }
    }

    static std::set<String> familiesOf (const OpenFont& font, double mostSeconds = Description::longest, bool alsoByFaces = false)
    {
        std::set<String> families;
        forEachFace (font, mostSeconds, [&] (FcPattern* face, bool)
        {
            for (const auto& family : textsIn (face, FC_FAMILY))
                families.insert (comparable (family));
        }, alsoByFaces);
        return families;
    }

    // For whichever any program could take it
    static std::set<String> familiesForAll (const File& font)
    {
        auto families = familiesOf (OpenFont (font), Description::longest, true);

        for (const auto& family : std::vector<String> (families.begin(), families.end()))
            families.insert (withoutHyphens (family));

        return families;
    }

    static std::set<String> familiesOf (const File& font)    { return familiesOf (OpenFont (font)); }

    // Each new font is compared with all that are there, which may be hundreds, and each takes milliseconds to open.
    template <auto read>
    static const auto& readOnce (const File& font)
    {
        static std::mutex lock;
        static std::map<std::pair<String, juce::int64>, decltype (read (font))> known;    // by path and last change
        const std::scoped_lock locked (lock);
        const auto [found, isNew] = known.try_emplace ({ font.getFullPathName(), font.getLastModificationTime().toMilliseconds() });

        if (isNew)
            found->second = read (font);

        return found->second;
    }

    static bool overlap (const std::set<String>& some, const std::set<String>& others)
    {
        return std::any_of (some.begin(), some.end(), [&] (auto& family) { return others.contains (family); });
    }

    // All by which programs choose among the fonts of a family. It can have several of one weight, as for small letters or with a shadow.
    struct Face
    {
        // A variable one has every weight, under many names.
        bool isLike (const Face& other) const
        {
            return isChosenLike (other) && (isVariable || other.isVariable || (weight == other.weight && style == other.style));
        }

        // Few programs ask for the name of a style, and those that do take it for any weight.
        bool isChosenLike (const Face& other) const
        {
            return overlap (families, other.families) && width == other.width && slant == other.slant
                && (isVariable || other.isVariable || weight == other.weight || style == other.style);
        }

        std::set<String> families, names, namesOfWeights;    // but for the families whole, and without hyphens
        String style;
        int weight = FC_WEIGHT_REGULAR, width = FC_WIDTH_NORMAL, slant = FC_SLANT_ROMAN;
        bool isVariable = false;
    };

    static std::vector<Face> facesOf (const File& font)
    {
        std::vector<Face> faces;
        const OpenFont open (font);
        forEachFace (open, Description::longest, [&] (FcPattern* pattern, bool isVariable)
        {
            auto& face = faces.emplace_back();
            face.isVariable = isVariable;
            face.style = comparable (textsIn (pattern, FC_STYLE)[0]);

            for (const auto& family : textsIn (pattern, FC_FAMILY))
                face.families.insert (comparable (family));

            SystemFonts::addNamesTo (face.names, pattern);

            if (int index = 0; isVariable && FcPatternGetInteger (pattern, FC_INDEX, 0, &index) == FcResultMatch)
                forEachWeight (open, unsigned (index), [&] (FcPattern* weight, bool)
                {
                    SystemFonts::addNamesTo (face.namesOfWeights, weight);
                });

            for (auto [key, value] : { std::pair (FC_WEIGHT, &face.weight), { FC_WIDTH, &face.width }, { FC_SLANT, &face.slant } })
                if (double number = 0; FcPatternGetDouble (pattern, key, 0, &number) == FcResultMatch)
                    *value = juce::roundToInt (number);
        });
        return faces;
    }

    static const std::vector<Face>& facesOfInstalled (const File& font)    { return readOnce<facesOf> (font); }

    static juce::StringArray substitutesOf (const String& family)
    {
        const std::unique_ptr<FcPattern, PatternEnd> wanted (FcPatternCreate());
        FcPatternAddString (wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*> (family.toRawUTF8()));
        FcConfigSubstitute (nullptr, wanted.get(), FcMatchPattern);
        juce::StringArray all;

        for (const auto& one : textsIn (wanted.get(), FC_FAMILY))
            all.add (comparable (one));

        all.remove (all.indexOf (family));
        return all;
    }

    // The family that the system draws a name with which no font has
    struct StandIn
    {
        explicit StandIn (const String& name)
        {
            for (const auto& one : substitutesOf (name))
                if (SystemFonts::get().families.contains (one))
                {
                    family = one;
                    break;
                }
                else
                    before.insert (one);
        }

        String family;              // empty: any
        std::set<String> before;    // those that it would rather take, if they were there
    };

    static constexpr auto unknownFamily = "afamilythatnobodyhas";

    // Documents and programs that name no font, or only its kind, would be drawn with it.
    static bool isUsualOne (const String& family)
    {
        static const auto usual = []
        {
            std::set<String> before;

            for (auto* kind : { "sans-serif", "serif", "monospace", "system-ui" })
                before.merge (StandIn (kind).before);

            return before;
        }();
        return usual.contains (family);
    }

    // Some have signs in their place, and say so.
    static bool hasLetters (const File& font)
    {
        constexpr int symbolic = 12, pictorial = 5;    // the kinds of signs
        const OpenFont open (font);
        const OpenFace first (open.path, 0);
        const auto* kind = first.face != nullptr ? static_cast<TT_OS2*> (FT_Get_Sfnt_Table (first.face, FT_SFNT_OS2)) : nullptr;
        return first.face != nullptr && (kind == nullptr || (kind->sFamilyClass >> 8 != symbolic && kind->panose[0] != pictorial));
    }

    // The same for titles, where they have a font of their own: not the one of all unknown names, and no signs, which nobody would miss.
    static bool isUsualForTitles (const String& family)
    {
        static const auto usual = []
        {
            const auto& files = SystemFonts::get().fileOfFamily;
            const auto ofUnknown = StandIn (unknownFamily).family;
            std::set<String> before;

            for (auto* kind : { "cursive", "fantasy" })
                if (StandIn now (kind); now.family != ofUnknown && files.contains (now.family) && hasLetters (files.at (now.family)))
                    before.merge (now.before);

            return before;
        }();
        return usual.contains (family);
    }

    // The system knows what to draw for it, or puts it in the place of others itself. All families that it doesn't know it treats alike. Those
    // for titles it would replace by whatever there is, and no text is written in them.
    static bool hasStandIn (const String& family)
    {
        const auto others = substitutesOf (family);
        const bool isForTitles = others.contains ("fantasy") || others.contains ("cursive");
        return ! isForTitles && (others.contains (family) || others != substitutesOf (unknownFamily));
    }

    // For these it knows none, and takes the next name of the document. But web pages, letters and other documents name them first, as they
    // are usual on other systems.
    static bool isWidelyAskedFor (const String& family)
    {
        static const std::set<String> families
        {
            "helveticaneue", "lucidagrande", "geneva", "avenir", "avenirnext", "charter", "iowanoldstyle", "sanfrancisco", "sfpro",
            "sfprotext", "sfprodisplay", "sfuitext", "sfmono", "menlo", "monaco", "trebuchetms", "arialblack", "arialnova", "aptos",
            "bookantiqua", "candara", "centurygothic", "corbel", "franklingothicmedium", "lucidasans", "lucidaconsole",
            "microsoftsansserif", "mssansserif", "sitkatext", "wingdings", "webdings", "roboto", "robotomono", "googlesans", "droidsans",
            "droidserif", "droidsansmono", "notosansmono", "ubuntu", "ubuntumono", "oxygen", "oxygensans", "firamono",
            "sourcecodepro", "pingfangsc", "pingfangtc", "hiraginosans",
            "hiraginosansgb", "hiraginokakugothicpron", "meiryo", "yugothic", "malgungothic", "applesdgothicneo", "microsoftjhenghei"
        };
        return families.contains (family);
    }

    // The user can install his while the program runs, after the system was asked.
    static std::vector<File> fontsOfUserSince (juce::Time asked)
    {
        const auto home = File::getSpecialLocation (File::userHomeDirectory);
        const auto ours = behindLinks (Fonts::folder()), ofSession = behindLinks (Fonts::sessionFolder());    // he may have linked one to the other
        std::set<File> found;
        struct stat info {};

        for (const auto& folder : { Folders::support().getChildFile ("fonts"), home.getChildFile (".fonts") })
            for (const auto& file : behindLinks (folder).findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
                if (file.hasFileExtension ("ttf;otf;ttc;otc") && ! file.isAChildOf (ours) && ! file.isAChildOf (ofSession)
                     && stat (file.getFullPathName().toRawUTF8(), &info) == 0 && info.st_ctim.tv_sec >= asked.toMilliseconds() / 1000)
                    found.insert (file);

        return { found.begin(), found.end() };
    }

    static bool isKnown (const String& family)
    {
        const auto& system = SystemFonts::get();
        return system.families.contains (family) || system.names.contains (family) || hasStandIn (family)
            || isWidelyAskedFor (family) || isUsualOne (family) || isUsualForTitles (family);
    }

    struct CharactersEnd    { void operator() (FcCharSet* set) const    { FcCharSetDestroy (set); } };
    using Characters = std::unique_ptr<FcCharSet, CharactersEnd>;

    // Which the usual fonts mostly lack, by their letters and marks. The third ones are little pictures that are always in colour.
    static const std::vector<Characters>& rarerScripts()
    {
        static const auto scripts = []
        {
            using Ranges = std::vector<std::pair<FcChar32, FcChar32>>;
            std::vector<Ranges> ranges
            {
                { { 0x3000, 0x312f }, { 0xff00, 0xffef } }, { { 0x1100, 0x11ff }, { 0x3130, 0x318f }, { 0xac00, 0xd7a3 } },
                { { 0x231a, 0x231b }, { 0x23e9, 0x23ec }, { 0x23f0, 0x23f0 }, { 0x23f3, 0x23f3 }, { 0x25fd, 0x25fe }, { 0x2614, 0x2615 },
                  { 0x2648, 0x2653 }, { 0x267f, 0x267f }, { 0x2693, 0x2693 }, { 0x26a1, 0x26a1 }, { 0x26aa, 0x26ab }, { 0x26bd, 0x26be },
                  { 0x26c4, 0x26c5 }, { 0x26ce, 0x26ce }, { 0x26d4, 0x26d4 }, { 0x26ea, 0x26ea }, { 0x26f2, 0x26f3 }, { 0x26f5, 0x26f5 },
                  { 0x26fa, 0x26fa }, { 0x26fd, 0x26fd }, { 0x2705, 0x2705 }, { 0x270a, 0x270b }, { 0x2728, 0x2728 }, { 0x274c, 0x274c },
                  { 0x274e, 0x274e }, { 0x2753, 0x2755 }, { 0x2757, 0x2757 }, { 0x2795, 0x2797 }, { 0x27b0, 0x27b0 }, { 0x27bf, 0x27bf },
                  { 0x2b1b, 0x2b1c }, { 0x2b50, 0x2b50 }, { 0x2b55, 0x2b55 }, { 0x1f1e6, 0x1f1ff }, { 0x1f300, 0x1faff } }
            };

            for (const auto& [first, last] : Ranges {
                    { 0x530, 0x58f }, { 0x590, 0x5ff }, { 0x600, 0x6ff }, { 0x900, 0x97f }, { 0x980, 0x9ff }, { 0xa00, 0xa7f },
                    { 0xa80, 0xaff }, { 0xb00, 0xb7f }, { 0xb80, 0xbff }, { 0xc00, 0xc7f }, { 0xc80, 0xcff }, { 0xd00, 0xd7f },
                    { 0xd80, 0xdff }, { 0xe00, 0xe7f }, { 0xe80, 0xeff }, { 0xf00, 0xfff }, { 0x1000, 0x109f }, { 0x10a0, 0x10ff },
                    { 0x1200, 0x137f }, { 0x1780, 0x17ff }, { 0x4e00, 0x9fff } })
                ranges.push_back ({ { first, last } });

            std::vector<Characters> all;

            for (const auto& script : ranges)
            {
                auto& letters = all.emplace_back (FcCharSetCreate());

                for (const auto& [first, last] : script)
                    for (auto letter = first; letter <= last; ++letter)
                        FcCharSetAddChar (letters.get(), letter);
            }

            return all;
        }();
        return scripts;
    }

    // For these the system takes any font that has them in the weight of the text, whatever it is called. The user can have one of his own.
    static bool takesScriptOfOthers (const File& font)
    {
        if (Fonts::areListedLast())    // then his come first in all weights
            return false;

        constexpr FcChar32 fewest = 3;    // many fonts have the sign of a currency
        const auto lettersOf = [] (const FcPattern* described)
        {
            FcCharSet* letters = nullptr;
            return FcPatternGetCharSet (described, FC_CHARSET, 0, &letters) == FcResultMatch ? letters : nullptr;
        };

        const OpenFont open (font);
        const std::unique_ptr<FcFontSet, SetEnd> added (FcFontSetCreate()), present (FcFontSetCreate());
        int count = canBeDescribed (open, Description::longest) ? 1 : 0;

        Characters own (FcCharSetCreate());

        for (unsigned index = 0; (int) index < count && (int) index < mostFaces; ++index)
            if (auto face = describe (open, index, count); face != nullptr && lettersOf (face.get()) != nullptr)
            {
                own.reset (FcCharSetUnion (own.get(), lettersOf (face.get())));
                FcFontSetAdd (added.get(), face.release());
            }

        std::vector<Characters> scripts;

        for (const auto& script : rarerScripts())
            if (FcCharSetIntersectCount (own.get(), script.get()) >= fewest)
                scripts.emplace_back (FcCharSetIntersect (own.get(), script.get()));

        if (scripts.empty())    // as for most
            return false;

        const auto ours = SystemFonts::findOurs();
        const auto* const all = FcConfigGetFonts (nullptr, FcSetSystem);

        for (int i = 0; all != nullptr && i < all->nfont; ++i)
            if (! textsIn (all->fonts[i], FC_FILE)[0].startsWith (ours))
            {
                FcPatternReference (all->fonts[i]);
                FcFontSetAdd (present.get(), all->fonts[i]);
            }

        std::set<std::pair<int, int>> styles { { FC_WEIGHT_REGULAR, FC_SLANT_ROMAN }, { FC_WEIGHT_BOLD, FC_SLANT_ROMAN },
                                               { FC_WEIGHT_REGULAR, FC_SLANT_ITALIC }, { FC_WEIGHT_BOLD, FC_SLANT_ITALIC } };

        for (int i = 0; i < added->nfont; ++i)    // the system compares weights before all else
            if (int weight = 0; FcPatternGetInteger (added->fonts[i], FC_WEIGHT, 0, &weight) == FcResultMatch)
                styles.emplace (weight, FC_SLANT_ROMAN);

        std::vector<std::tuple<const char*, int, int>> texts { { "serif", FC_WEIGHT_REGULAR, FC_SLANT_ITALIC },
                                                               { "monospace", FC_WEIGHT_REGULAR, FC_SLANT_ITALIC } };

        for (const auto& [weight, slant] : styles)
            texts.emplace_back ("sans-serif", weight, slant);

        for (const auto& [kind, weight, slant] : texts)
        {
            const std::unique_ptr<FcPattern, PatternEnd> wanted (FcPatternCreate());
            FcPatternAddString (wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*> (kind));
            FcPatternAddInteger (wanted.get(), FC_WEIGHT, weight);
            FcPatternAddInteger (wanted.get(), FC_SLANT, slant);
            FcConfigSubstitute (nullptr, wanted.get(), FcMatchPattern);
            FcDefaultSubstitute (wanted.get());
            FcResult result = FcResultMatch;
            std::array<FcFontSet*, 2> sets { added.get(), present.get() };    // before its equals
            const std::unique_ptr<FcFontSet, SetEnd> sorted (FcFontSetSort (nullptr, sets.data(), (int) sets.size(), wanted.get(),
                                                                            FcFalse, nullptr, &result));

            for (const auto& script : scripts)
            {
                Characters left (FcCharSetUnion (script.get(), script.get())), ofNew (FcCharSetCreate());    // what those before it lack

                for (int i = 0; sorted != nullptr && i < sorted->nfont; ++i)
                    if (const auto* letters = lettersOf (sorted->fonts[i]); letters == nullptr)
                        continue;
                    else if (std::find (added->fonts, added->fonts + added->nfont, sorted->fonts[i]) != added->fonts + added->nfont)
                        ofNew.reset (FcCharSetUnion (ofNew.get(), Characters (FcCharSetIntersect (left.get(), letters)).get()));
                    else if (FcCharSetIntersectCount (ofNew.get(), letters) >= fewest)
                        return true;
                    else
                        left.reset (FcCharSetSubtract (left.get(), letters));
            }
        }

        return false;
    }

    bool Fonts::isOfSystemFamily (const File& font)
    {
        const auto& system = SystemFonts::get();
        return overlap (familiesOf (font), system.families) || isAnyOfFamilyOf (font, fontsOfUserSince (system.asked));
    }

    bool Fonts::isSystemFamily (const String& name)
    {
        const auto* fonts = SystemFonts::find();
        return fonts != nullptr && fonts->families.contains (comparable (name));
    }

    static constexpr size_t mostNames = 300;    // to ask for each takes a while

    static bool areNamesOf (const File& font, const std::set<String>& names)
    {
        return overlap (names, readOnce<familiesForAll> (font))
            || std::ranges::any_of (facesOfInstalled (font), [&] (auto& face) { return overlap (names, face.namesOfWeights); });
    }

    // Each variable font names usual weights, which can also have files of their own. But "Sunny Medium" may be another family.
    static bool hasWeightLikeFamilyIn (const File& font, const std::vector<File>& ofUser)
    {
        auto taken = SystemFonts::get().familiesOfTheirOwn;

        for (const auto& other : ofUser)
            for (const auto& face : facesOfInstalled (other))
                addFamiliesOfTheirOwn (face.families, taken);

        return std::ranges::any_of (facesOf (font), [&] (auto& face) { return overlap (face.namesOfWeights, taken); });
    }

    bool Fonts::isOfKnownFamily (const File& font)
    {
        const auto families = familiesForAll (font);
        const auto ofUser = fontsOfUserSince (SystemFonts::get().asked);
        return isOfSystemFamily (font) || families.size() > mostNames || std::ranges::any_of (families, isKnown)
            || std::ranges::any_of (ofUser, [&] (auto& other) { return areNamesOf (other, families); })
            || hasWeightLikeFamilyIn (font, ofUser) || takesScriptOfOthers (font);
    }

    bool Fonts::isOfKnownFamilyBeside (const File& font, const String& name)
    {
        const auto families = familiesForAll (font);
        std::set<String> told;
        String begin;

        for (const auto letter : comparable (name, false) + " ")
            if (letter == ' ' || letter == '-')
                told.insert (std::exchange (begin, letter == '-' ? begin + "-" : begin));
            else
                begin += letter;

        // Whoever agrees to "Verdana" knows that it will be used.
        return families.size() > mostNames || std::ranges::any_of (families, [&] (auto& family)
        {
            return SystemFonts::get().names.contains (family) || (! told.contains (family) && isKnown (family));
        }) || (std::ranges::none_of (families, isKnown) && takesScriptOfOthers (font));
    }

    bool Fonts::isOfUsualFamily (const File& font)
    {
        const auto families = familiesForAll (font);
        return std::any_of (families.begin(), families.end(), isUsualOne);
    }

    bool Fonts::areNamesReadInTime (const File& font)
    {
        const OpenFont open (font);
        return open.handle >= 0 && canBeDescribed (open, Description::longest);
    }

    bool Fonts::areAllNamed (const File& font)
    {
        const OpenFont open (font);
        int faces = 0, described = 0;
        const bool haveNames = findInFaces (open, Description::longest, [&] (FT_Face face)
        {
            ++faces;
            return face->family_name == nullptr || *face->family_name == 0 ? "It has no name." : "";
        }).isEmpty();
        forEachFace (open, Description::longest, [&] (FcPattern*, bool) { ++described; });
        return haveNames && described >= faces;
    }

    String Fonts::familyOf (const File& font)
    {
        int count = 0;
        const auto face = describe (OpenFont (font), 0, count);
        return face != nullptr ? textsIn (face.get(), FC_FAMILY)[0] : font.getFileNameWithoutExtension();
    }

    bool Fonts::areOfOneFamily (const File& a, const File& b)    { return overlap (familiesOf (a), familiesOf (b)); }

    static bool haveAnyAlike (const std::vector<Face>& faces, const std::vector<Face>& others, bool (Face::*isLike) (const Face&) const)
    {
        return std::ranges::any_of (others, [&] (auto& other)
        {
            return std::ranges::any_of (faces, [&] (auto& face) { return (face.*isLike) (other); });
        });
    }

    // A face can have the whole name of another family's. Where that is a weight of a variable font, programs take what the system lists
    // first. So single weights can come later.
    static bool takesNameOf (const std::set<String>& names, const std::vector<Face>& faces, const std::vector<Face>& others, bool isFirst)
    {
        return std::ranges::any_of (others, [&] (auto& other)
        {
            return (overlap (names, other.names) || (isFirst && overlap (names, other.namesOfWeights)))
                && std::ranges::none_of (faces, [&] (auto& face) { return overlap (face.families, other.families); });
        });
    }

    File Fonts::findTwin (const File& font, const File& folderOfOrigin)
    {
        const auto faces = facesOf (font);
        const auto names = familiesForAll (font);
        const auto former = folder().getChildFile (font.getFileName());
        const bool isNewEdition = isInstalled (font.getFileName()) && haveAnyAlike (faces, facesOfInstalled (former), &Face::isLike);
        const auto belongsTo = [&] (const File& other)
        {
            return isNewEdition || folderOfOrigin.getChildFile (other.getFileName()).hasIdenticalContentTo (other);
        };

        const auto isListedBefore = [&] (const File& other)    // by the bytes of their names
        {
            return font.getFileName().toStdString() < other.getFileName().toStdString();
        };

        for (const auto& other : folder().findChildFiles (File::findFiles, false))
            if (other.getFileName() != font.getFileName() && isInstalled (other.getFileName())
                 && (haveAnyAlike (faces, facesOfInstalled (other), &Face::isChosenLike)
                      || takesNameOf (names, faces, facesOfInstalled (other), isListedBefore (other)))
                 && (haveAnyAlike (faces, facesOfInstalled (other), &Face::isLike) || ! belongsTo (other)))
                return other;

        return {};
    }

    bool Fonts::isNameInUse (const File& font)
    {
        const auto faces = facesOf (font);

        for (const auto& inUse : { sessionFolder(), ownSessionFolder() })
            for (const auto& other : inUse.findChildFiles (File::findFiles, false))
                if (haveAnyAlike (faces, facesOfInstalled (other), &Face::isLike))
                    return true;

        return false;
    }

    // Hundreds are asked, again and again, and each takes milliseconds to open. The window waits meanwhile, and whoever shares the catalog
    // can lay many there that take long.
    static const std::set<String>& familiesOfOneOfMany (const File& font)
    {
        constexpr double usualSeconds = 0.1, mostInAll = 5;
        static thread_local double secondsLeft = mostInAll;
        static thread_local std::map<std::pair<String, juce::int64>, std::set<String>> known;    // by path and last change
        const auto [found, isNew] = known.try_emplace ({ font.getFullPathName(), font.getLastModificationTime().toMilliseconds() });

        if (isNew)
        {
            const auto start = secondsSpent();
            const OpenFont open (font);

            if (open.handle < 0)    // its server may send it the next time
            {
                static const std::set<String> none;
                known.erase (found);
                return none;
            }

            found->second = familiesOf (open, usualSeconds + secondsLeft);
            secondsLeft = std::max (0.0, secondsLeft - std::max (0.0, secondsSpent() - start - usualSeconds));
        }

        return found->second;
    }

    bool Fonts::isOfFamily (const File& font, const String& family)
    {
        return familiesOfOneOfMany (font).contains (comparable (family));
    }

    bool Fonts::isInstalledFamily (const String& name)
    {
        static thread_local std::map<String, bool> known;    // a list may have hundreds of texts
        static thread_local int since = -1;

        if (std::exchange (since, getNumberOfChanges()) != getNumberOfChanges())
            known.clear();

        if (SystemFonts::find() == nullptr)
            known.clear();

        const auto [found, isNew] = known.try_emplace (name, false);

        if (isNew)
        {
            const auto installed = folder().findChildFiles (File::findFiles, false);
            found->second = isSystemFamily (name)
                         || std::any_of (installed.begin(), installed.end(), [&] (auto& font) { return isOfFamily (font, name); });
        }

        return found->second;
    }

    bool Fonts::isAnyOfFamilyOf (const File& font, const std::vector<File>& others)
    {
        const auto families = familiesOf (font);
        return std::ranges::any_of (others, [&] (auto& other) { return overlap (families, familiesOfOneOfMany (other)); });
    }
}
