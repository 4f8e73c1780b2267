/*
 * Exercises desktop::Fonts against the real fontconfig, FreeType and JUCE font lists: installing
 * and removing, lending fonts for a session, comparing family names, and refusing fonts that would
 * cost too much to read. The tests make their own font files, either by patching a small font from
 * test::newFont or by writing the tables by hand, hand them to Fonts, and then measure text or ask
 * fontconfig which file is drawn. The font folders, the typeface lists and some limits are shared
 * by the whole process, so a test has to put back what it changes. Where the state of a fresh
 * process matters, the body runs in a child process and reports by its exit code.
 */
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Folders.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/FullDrive.h>
#include <testkit/NewFont.h>
#include <testkit/SlowServer.h>
#include <fontconfig/fontconfig.h>
#include <fstream>
#include <thread>
#include <unistd.h>

using desktop::Fonts;
using juce::File;

// Equal widths for narrow and wide letters mean that the font of even width was really found. For
// an unknown name JUCE takes a proportional fallback, so this also tells whether the name is
// known. The floats can be compared exactly, because both are sums of four equal advances.
static bool isMonospaced (const juce::String& name)
{
    const juce::Font font (name, 20, juce::Font::plain);
    return font.getStringWidthFloat ("iiii") == font.getStringWidthFloat ("mmmm");
}

// Follows three kinds of fonts to the end of a session: an installed one that is removed, one lent
// to all programs, and one that only this program may see. The names given to newFont are filled
// up with spaces to sixteen characters, and those spaces belong to the name when it is looked up.
TEST (Fonts, comeAndGo)
{
    const auto file = test::newFont ("Korvane Testmono");
    const auto name = file.getFileName();
    // Without this check the later ones would prove nothing, as the name could have been known
    // from the start.
    EXPECT_FALSE (isMonospaced ("Korvane Testmono"));

    for (int round = 0; round < 2; ++round)    // removed fonts can be installed again in the same run
    {
        Fonts::folder().createDirectory();
        EXPECT_TRUE (file.copyFileTo (Fonts::folder().getChildFile (name)));
        // The file was copied behind the back of Fonts, so the lists have to be read again before
        // the name can be found.
        Fonts::refresh();
        EXPECT_TRUE (Fonts::isInstalled (name));
        EXPECT_TRUE (isMonospaced ("Korvane Testmono"));

        EXPECT_TRUE (Fonts::remove (name));
        EXPECT_FALSE (Fonts::isInstalled (name));
        // Nothing of that name is left after the first removal, so the second one has to report
        // failure instead of success.
        EXPECT_FALSE (Fonts::remove (name));
        // Otherwise the next check could be met by the typeface that JUCE kept from the
        // measurement before the removal.
        juce::Typeface::clearTypefaceCache();
        EXPECT_TRUE (isMonospaced ("Korvane Testmono"));    // still drawn
    }

    // A count of 0 is how activate reports failure, here for a file that doesn't exist.
    EXPECT_EQ (Fonts::activate (file.getSiblingFile ("missing.ttf")), 0u);
    EXPECT_FALSE (isMonospaced ("Korvane Runmono "));
    const auto shared = test::newFont ("Korvane Runmono ");
    EXPECT_GT (Fonts::activate (shared), 0u);
    EXPECT_TRUE (isMonospaced ("Korvane Runmono "));

    // Whatever takes the font's place, other programs don't see it.
    EXPECT_TRUE (shared.deleteFile());
    // The original is gone by now, so the match has to be a copy of its own. The leading star
    // allows for something put before the file name.
    const auto activated = Fonts::sessionFolder().findChildFiles (File::findFiles, false, "*" + shared.getFileName());
    EXPECT_TRUE (activated.size() == 1 && activated[0].existsAsFile());

    // Documents that name this one are drawn with another, and stay so.
    EXPECT_GT (Fonts::activate (test::newFont ("Verdana         ")), 0u);
    // The two folders part the fonts by who may see them: Verdana is a known family, so its copy
    // lies in the folder for this program alone, and the shared folder has none. The copy of the
    // font activated before isn't counted here.
    EXPECT_EQ (Fonts::ownSessionFolder().getNumberOfChildFiles (File::findFiles), 1);
    EXPECT_EQ (Fonts::sessionFolder().getNumberOfChildFiles (File::findFiles, "*Verdana*"), 0);

    // Named almost like a folder of the session, but not made by Fonts. The end of the session has
    // to leave it alone.
    const auto users = Fonts::folder().getSiblingFile ("Tessary-session/Font.ttf");    // his folder got this name
    EXPECT_TRUE (users.create());
    const auto link = Fonts::folder().getChildFile ("Own.ttf");    // his font lies on a drive that is away
    EXPECT_TRUE (File ("/Volumes/away/Own.ttf").createSymbolicLink (link, true));
    Fonts::endSession();
    // Only what the session made may go. The next lines check the rest in turn: the folder with
    // the similar name and the dangling link stay, and the removed font has left the fonts folder
    // for the trash with its contents unchanged.
    EXPECT_FALSE (Fonts::ownSessionFolder().exists());
    EXPECT_TRUE (users.exists() && users.getParentDirectory().deleteRecursively());
    // Asked as a link and not by exists(), which follows the link to its missing target and would
    // say false.
    EXPECT_TRUE (link.isSymbolicLink() && link.deleteFile());
    EXPECT_FALSE (Fonts::folder().getChildFile (name).exists());
    EXPECT_TRUE (desktop::Folders::support().getChildFile ("Trash/files/" + name).hasIdenticalContentTo (file)) << "his letters may need it";
    // The test has deleted its own files in the conditions above, so whatever is still found here
    // was left behind by Fonts.
    EXPECT_EQ (Fonts::folder().getParentDirectory().findChildFiles (File::findFiles, true).size(), 0);
}

// An archive that he has unpacked in his home has brought the link.
TEST (Fonts, ofASessionAreNotAmongTheUsersDocuments)
{
    const auto documents = test::temporaryFolder(), chapter = documents.getChildFile ("Chapter.removed");
    // The path of the session folder will be a link to the documents, so cleaning up that folder
    // by its path would reach a file and a linked system folder of the user.
    const auto songs = documents.getChildFile ("Songs"), session = Fonts::sessionFolder();
    ASSERT_TRUE (chapter.create() && File ("/usr/share").createSymbolicLink (songs, false)
                  && session.getParentDirectory().createDirectory());

    // In the first round the end of a session meets the link with nothing activated. In the second
    // one activate meets it first, and has to succeed without writing through it.
    for (const bool isAtStart : { true, false })
    {
        session.deleteFile();
        ASSERT_TRUE (documents.createSymbolicLink (session, false));

        if (! isAtStart)
            EXPECT_GT (Fonts::activate (test::newFont ("Korvane Linkmono")), 0u);

        Fonts::endSession();
        EXPECT_FALSE (session.isSymbolicLink());
        EXPECT_TRUE (chapter.exists() && songs.isSymbolicLink());
        // The font lent in the second round must not have landed among the documents, even for a
        // moment that left a file behind.
        EXPECT_EQ (documents.getNumberOfChildFiles (File::findFilesAndDirectories, "*Linkmono*"), 0);
    }
}

// Whatever has come with a package: it could make "Yes" read "No".
TEST (Fonts, ofTheSystemDrawTheProgramsOwnWindows)
{
    // Clearing the cache forces a new look-up by name, so that a rival file of the same name gets
    // its chance to be chosen.
    const auto width = []
    {
        juce::Typeface::clearTypefaceCache();
        return juce::Font ("DejaVu Sans", "Bold", 100).getStringWidthFloat ("Yes");
    };
    const auto before = width();
    const auto other = Fonts::folder().getChildFile ("A.ttf");
    juce::MemoryBlock data;
    ASSERT_TRUE (File ("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf").loadFileAsData (data));
    auto* bytes = static_cast<char*> (data.getData());

    // A font file starts with a head of 12 bytes, followed by 16 bytes for each table: name,
    // checksum, offset, length. The third table's record thus starts at 12 + 16 * 2 = 44. Halving
    // only the high byte of a 16-bit number about halves the number: 1901 is 0x076d and becomes
    // 0x036d, which is 877.
    for (int table = 0; table < juce::ByteOrder::bigEndianShort (bytes + 4); ++table)
        if (const auto* entry = bytes + 12 + 16 * table; std::string_view (entry, 4) == "hhea")
            bytes[juce::ByteOrder::bigEndianInt (entry + 8) + 4] /= 2;    // its height, by which letters are scaled

    ASSERT_TRUE (Fonts::folder().createDirectory() && other.replaceWithData (bytes, data.getSize()));
    Fonts::refresh();
    // If the copy in the user's folder were taken instead of the system's file, the changed height
    // would scale the letters differently and the widths would differ.
    EXPECT_EQ (width(), before);
    EXPECT_TRUE (other.deleteFile());
}

// All Japanese ones with as many letters were one family.
TEST (Fonts, areNamedInTheirOwnScript)
{
    const auto font = test::newFont ("Korvane Scriptmo");
    juce::MemoryBlock data;
    ASSERT_TRUE (font.loadFileAsData (data));
    std::string bytes (static_cast<const char*> (data.getData()), data.getSize()), wide, script;
    juce::String name;

    for (const char letter : std::string ("Korvane Scriptmo"))
    {
        // The remainder keeps the result between 0x3041 and 0x3080, and gives different signs for
        // different ASCII letters: K is 75, leaves 11 and becomes 0x304c.
        const auto other = juce::juce_wchar (0x3041 + letter % 64);    // hiragana
        // Both spellings take two bytes per letter, high byte first, as in the font's UTF-16
        // names. So the replacement has the same length, and no offset or length in the file needs
        // to change.
        wide += { '\0', letter };
        script += { char (other >> 8), char (other & 0xff) };
        name += other;
    }

    // The search can start from the beginning each time, since a replaced place no longer matches.
    // It ends when no UTF-16 copy of the old name is left.
    for (auto at = bytes.find (wide); at != bytes.npos; at = bytes.find (wide))
        bytes.replace (at, wide.size(), script);

    ASSERT_TRUE (font.replaceWithData (bytes.data(), bytes.size()) && Fonts::activate (font) > 0);
    EXPECT_TRUE (juce::Font::findAllTypefaceNames().contains (name));
    EXPECT_TRUE (isMonospaced (name));
    // Sixteen question marks, one for each letter of the name, have to lead to the same font, so
    // that documents which hold the name in that form still find it.
    EXPECT_TRUE (isMonospaced (juce::String::repeatedString ("?", 16))) << "as it was stored once";
    Fonts::endSession();
}

// Writes 16-bit numbers with the high byte first, the order used in font files. Larger values lose
// their upper bits, so a 32-bit number takes two entries, as 0, 20 for 20. Values up to 65535 come
// out right, since only the bits count.
static juce::MemoryBlock numbers (std::initializer_list<int> all)
{
    juce::MemoryOutputStream out;

    for (const int number : all)
        out.writeShortBigEndian ((short) number);

    return out.getMemoryBlock();
}

// With another style, which has the name of the family, or another one of the font's.
static void makeVariable (const File& font, int nameOfStyle = 1)
{
    juce::MemoryBlock data;
    ASSERT_TRUE (font.loadFileAsData (data));
    constexpr int head = 12, record = 16, added = 2;
    auto* bytes = static_cast<char*> (data.getData());
    const int tables = juce::ByteOrder::bigEndianShort (bytes + 4);

    // Two more records in the directory push all the old contents back by 2 * 16 = 32 bytes, so
    // the offset in each old record, 8 bytes into it, has to grow by as much.
    for (int table = 0; table < tables; ++table)
    {
        auto* place = bytes + head + record * table + 8;
        const auto moved = juce::ByteOrder::swapIfLittleEndian (juce::ByteOrder::bigEndianInt (place) + juce::uint32 (record * added));
        std::memcpy (place, &moved, sizeof moved);
    }

    // Pairs such as 700, 0 are fixed-point numbers, the whole part before the fraction.
    // nameOfStyle isn't text but the number of an entry in the font's name table: 1 is the family,
    // 2 the style and 6 the PostScript name. The new style therefore needs no new text.
    const auto axis = numbers ({ 1, 0, 16, 2, 1, 20, 1, 8, 0x7767, 0x6874, 100, 0, 400, 0, 900, 0, 0, 1, nameOfStyle, 0, 700, 0 });
    const auto changes = numbers ({ 1, 0, 1, 0, 0, 20, 0, 0, 0, 22, 0 });
    juce::MemoryOutputStream out;
    out.write (bytes, 4);
    out.writeShortBigEndian (short (tables + added));
    // Goes on behind the number of tables, which was written anew: the remaining 6 bytes of the
    // head and then the old records, with their offsets already moved.
    out.write (bytes + 6, size_t (head - 6 + record * tables));
    // Where the first added table will start in the new file: behind the old contents, which have
    // moved by the 32 bytes. The second follows directly, 44 bytes later, as the first one has 22
    // numbers of two bytes.
    auto end = int (data.getSize()) + record * added;

    for (const auto& [name, table] : { std::pair ("fvar", axis), std::pair ("gvar", changes) })
    {
        out.write (name, 4);
        out.writeIntBigEndian (0);
        out.writeIntBigEndian (end);
        out.writeIntBigEndian ((int) table.getSize());
        end += (int) table.getSize();
    }

    // The order has to match the offsets given above: old contents first, then both tables in the
    // order of their records.
    out.write (bytes + head + record * tables, data.getSize() - size_t (head + record * tables));
    out << axis << changes;
    ASSERT_TRUE (font.replaceWithData (out.getData(), out.getDataSize()));
}

// The added style takes its name from the family entry, so the list has to show it beside the
// ordinary style of the same file.
TEST (Fonts, ofManyWeightsInOneFileOfferEachOfThem)
{
    const auto font = test::newFont ("Korvane Variable");
    makeVariable (font);
    EXPECT_GT (Fonts::activate (font), 0u);
    EXPECT_EQ (juce::Font::findAllTypefaceStyles ("Korvane Variable").joinIntoString (", "), "Book, Korvane Variable");
    Fonts::endSession();
}

// All the same long text, but for their beginnings
static juce::MemoryBlock namesOfFont (int number)
{
    // Name i begins 2 * i bytes into the shared text and is 60000 bytes long, so the file stays
    // small while the names add up: 300 of them make 18 million bytes to read from a table of
    // about 124000. The text starts behind the records, for 20 names at 6 + 12 * 20 = 246.
    constexpr int head = 6, record = 12, family = 1, windows = 3, english = 0x409, length = 60000;
    juce::MemoryOutputStream out;

    for (const int value : { 0, number, head + record * number })
        out.writeShortBigEndian ((short) value);

    for (int i = 0; i < number; ++i)
        for (const int value : { windows, 1, english, family, length, 2 * i })
            out.writeShortBigEndian ((short) value);

    for (int i = 0; i < length; ++i)
        out.writeShortBigEndian ((short) ('A' + i * i % 25));

    return out.getMemoryBlock();
}

// Nearly all that there are, and all the same letter
static juce::MemoryBlock listsOfCharacters (int number)
{
    // Each record points to one and the same list behind the records, for two of them at 4 + 8 * 2
    // = 20. The list is a single group of 1114111 characters, so a reader that goes through it for
    // each record meets over 33 million with 30 records.
    constexpr int head = 4, record = 8, windows = 3, full = 10, manyToOne = 13, size = 28;
    juce::MemoryOutputStream out;
    out.writeShortBigEndian (0);
    out.writeShortBigEndian ((short) number);

    for (int i = 0; i < number; ++i)
    {
        out.writeShortBigEndian (windows);
        out.writeShortBigEndian (full);
        out.writeIntBigEndian (head + record * number);
    }

    out.writeShortBigEndian (manyToOne);
    out.writeShortBigEndian (0);

    for (const int value : { size, 0, 1, 1, 0x10ffff, 1 })
        out.writeIntBigEndian (value);

    return out.getMemoryBlock();
}

// The same for letters that the font doesn't have, each in a range of its own
static juce::MemoryBlock listsOfMissingCharacters (int number, int ranges)
{
    // Like the table before, but the work lies in the ranges: 65000 records that share a list of
    // 500000 ranges come to 32.5 billion steps. The letter 60000 doesn't exist in fonts with two
    // letters, so no range leads to anything.
    constexpr int head = 4, record = 8, windows = 3, full = 10, manyRanges = 12, headOfRanges = 16, range = 12, missing = 60000;
    juce::MemoryOutputStream out;
    out << numbers ({ 0, number });

    // The two zeros keep room for the offset of the list, which is filled in at the end.
    for (int i = 0; i < number; ++i)
        out << numbers ({ windows, full, 0, 0 });

    out << numbers ({ manyRanges, 0 });

    for (const int value : { headOfRanges + range * ranges, 0, ranges })
        out.writeIntBigEndian (value);

    for (int i = 0; i < ranges; ++i)
        for (const int value : { i, i, missing })
            out.writeIntBigEndian (value);

    // With 65000 records this is 520004, which doesn't fit into 16 bits. That is why it is copied
    // over the zeros as a whole number of four bytes, the last four of each record.
    const auto place = juce::ByteOrder::swapIfLittleEndian (juce::uint32 (head + record * number));
    auto table = out.getMemoryBlock();

    for (int i = 0; i < number; ++i)
        table.copyFrom (&place, head + record * i + 4, sizeof (place));

    return table;
}

// Letters come in so many variants, and each of these says that it is the usual one for as many characters: all have the same list of them
static juce::MemoryBlock listOfVariants (int number)
{
    // The positions inside the list count from its own start, which is 12 bytes into the table.
    // Its head and the variants come first and the shared list of characters after them: for 40000
    // variants at 10 + 11 * 40000 = 440010. Together they claim 1.6 billion characters in about
    // 600000 bytes.
    constexpr int head = 12, variants = 14, headOfVariants = 10, variant = 11;
    juce::MemoryOutputStream out;
    out << numbers ({ 0, 1, 0, 5, 0, head, variants });
    const int list = headOfVariants + variant * number;
    // Characters take three bytes here: 0x012345 is written as 0x01 and then 0x2345.
    const auto writeCharacter = [&] (int code) { out.writeByte ((char) (code >> 16)); out.writeShortBigEndian ((short) code); };

    for (const int value : { list + 4 + 4 * number, number })
        out.writeIntBigEndian (value);

    for (int i = 1; i <= number; ++i)
    {
        writeCharacter (i);
        out.writeIntBigEndian (list);
        out.writeIntBigEndian (0);
    }

    out.writeIntBigEndian (number);

    // Each entry is a range of its own, as the byte after the character says how many more follow
    // it, and that is 0.
    for (int i = 0; i < number; ++i)
    {
        writeCharacter (i);
        out.writeByte (0);
    }

    return out.getMemoryBlock();
}

// A font of which each letter has that many parts, which are the letter before it; the first one is empty. As often as there are faces
// it stands in a collection.
static File fontOf (int letters, int parts, int faces = 1, int names = 0, int lists = 0, int missingRanges = 0, int variants = 0)
{
    // The outlines and their places are gathered side by side. There is one place more than there
    // are letters, so that the end of each outline is known from the next place. The first letter
    // begins and ends at 0 and is thereby empty.
    juce::MemoryOutputStream glyphs, places;
    places.writeIntBigEndian (0);

    for (int letter = 0; letter < letters; ++letter)
    {
        if (letter > 0)
        {
            // A negative number of contours marks a letter that is put together from others. The
            // four zeros after it are its bounding box.
            glyphs.writeShortBigEndian (-1);

            for (int side = 0; side < 4; ++side)
                glyphs.writeShortBigEndian (0);

            for (int part = 0; part < parts; ++part)
            {
                // A part is 6 bytes: the flags, the number of the letter it repeats, and its shift
                // in two single bytes. The last part has to leave out the flag for more, or a
                // reader would take the next outline for another part.
                constexpr short moreFollow = 0x20, offsets = 0x2;
                glyphs.writeShortBigEndian (short (offsets | (part + 1 < parts ? moreFollow : 0)));
                glyphs.writeShortBigEndian (short (letter - 1));
                glyphs.writeShortBigEndian (0);
            }
        }

        places.writeIntBigEndian ((int) glyphs.getDataSize());
    }

    // Of the ways to fill the character list only one is used: variants come before missing
    // ranges, and those before plain lists. The records are written in this order, which is
    // alphabetical, as font files want it.
    const std::pair<const char*, juce::MemoryBlock> tables[]
    {
        { "cmap", variants > 0 ? listOfVariants (variants)
                : missingRanges > 0 ? listsOfMissingCharacters (lists, missingRanges) : listsOfCharacters (lists) },
        { "glyf", glyphs.getMemoryBlock() },
        { "head", numbers ({ 1, 0, 1, 0, 0, 0, 0x5f0f, 0x3cf5, 0, 1000, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1000, 1000, 0, 8, 2, 1, 0 }) },
        { "hhea", numbers ({ 1, 0, 800, -200, 0, 1000, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1 }) },
        { "hmtx", juce::MemoryBlock (size_t (4 + 2 * letters), true) },
        { "loca", places.getMemoryBlock() },
        { "maxp", numbers ({ 1, 0, letters, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, parts, 16 }) },
        { "name", namesOfFont (names) }
    };

    juce::MemoryOutputStream font;
    constexpr int tag = 4, directoryHead = 12, record = 16;
    // A collection begins with a head of 12 bytes and an offset of four for each face, so for
    // 50000 faces the directory starts at 200012. All of these offsets name the same directory,
    // and a further face costs no tables. A single font has no such head.
    const int directory = faces > 1 ? directoryHead + faces * tag : 0;

    if (faces > 1)
    {
        font.write ("ttcf", tag);
        font.writeIntBigEndian (0x10000);
        font.writeIntBigEndian (faces);

        for (int face = 0; face < faces; ++face)
            font.writeIntBigEndian (directory);
    }

    font.writeIntBigEndian (0x10000);

    for (const int number : { (int) std::size (tables), 64, 2, 32 })
        font.writeShortBigEndian ((short) number);

    // Offsets count from the start of the file even in a collection. For a single font the first
    // table lies at 12 + 16 * 8 = 140.
    int place = directory + directoryHead + record * (int) std::size (tables);

    for (const auto& [name, data] : tables)
    {
        font.write (name, tag);
        font.writeIntBigEndian (0);
        font.writeIntBigEndian (place);
        font.writeIntBigEndian ((int) data.getSize());
        place += (int) data.getSize();
    }

    for (const auto& [name, data] : tables)
        font << data;

    font.writeRepeatedByte (0, size_t (32 * faces));    // fonts with more faces than they have room for aren't read at all

    const auto file = test::temporaryFolder().getChildFile ("Made.ttf");
    file.replaceWithData (font.getData(), font.getDataSize());
    return file;
}

// The outline of each letter is a program that calls another one so many times, as that does with the next.
static File fontOfPrograms (int calls, size_t numLetters = 1)
{
    // Writes a list as CFF fonts have it: the number of entries, the width of the offsets, one
    // offset more than entries, and the contents. Offsets count from 1, which is why the loop
    // starts at -1 and writes that 1 first. For "Made" they are 1 and 5. An empty list consists of
    // its number alone.
    const auto list = [] (const std::vector<std::string>& entries)
    {
        juce::MemoryOutputStream out;
        out.writeShortBigEndian ((short) entries.size());

        if (! entries.empty())
            out.writeByte (4);

        for (int i = -1, end = 1; i < (int) entries.size() && ! entries.empty(); ++i)
            out.writeIntBigEndian (end += i >= 0 ? (int) entries[(size_t) i].size() : 0);

        for (const auto& entry : entries)
            out.write (entry.data(), entry.size());

        return std::string (static_cast<const char*> (out.getData()), out.getDataSize());
    };

    constexpr char one = char (140), stem = 1, ends = 11, isWhole = 14, program = 29, number = 29;
    const auto repeated = [] (int times, std::string text) { std::string all; while (--times >= 0) all += text; return all; };
    // In these programs a small number is stored as itself plus 139, and in a list this short the
    // called program's number counts from -107. Program 3 is thus written as the byte 3 - 107 +
    // 139 = 35.
    const auto call = [] (int which) { return std::string { char (which - 107 + 139), program }; };

    // The calls multiply through three levels, and the last program sets 20 stems: 8 calls make 8
    // * 8 * 8 * 20 = 10240 stems for a letter, and 200 calls make 160 million, from less than 1300
    // bytes of programs.
    const auto programs = list ({ repeated (calls, call (1)) + ends, repeated (calls, call (2)) + ends, repeated (calls, call (3)) + ends,
                                  repeated (20, { one, one, stem }) + ends });
    std::vector<std::string> letters (numLetters, call (0) + isWhole);
    letters.insert (letters.begin(), { isWhole });
    const auto name = list ({ "Made" });
    const std::string head { 1, 0, 4, 4 };
    // The place is written in a form with a fixed width of two bytes, so the description is as
    // long with 0 as with the final value. That lets the place of the letters be reckoned before
    // it is known. It has to stay below 65536.
    const auto description = [&] (int place)
    {
        return list ({ { number, 0, 0, char (place >> 8), char (place), 17 } });
    };
    const auto place = head.size() + name.size() + description (0).size() + list ({}).size() + programs.size();
    const auto font = head + name + description ((int) place) + list ({}) + programs + list (letters);
    const auto file = test::temporaryFolder().getChildFile ("Made.otf");
    file.replaceWithData (font.data(), font.size());
    return file;
}

// A million characters have one letter of 4000 parts. As it comes in fifty weights, nobody knows its width without putting it together.
static File fontOfManyCharacters()
{
    juce::MemoryOutputStream zip;
    juce::Base64::convertFromBase64 (zip, "H4sIAAAAAAACA+3duW4TURiG4f94IhSiIE9BiSKDIoGoIgqEEBU3QEFDg8goduzCThAKxHSUlKwh7GHfwh72sF4BBReRksK0"
                                     "mH/OfAoD4g54RzrPO2fOmXgs9xMLZjZkxyyx2kQnO2jFsehjy+SR7JDm38zCUrN9dLKYVo6b7f/eXF0f7zojrUZW13ze2d7y"
                                     "C5p/dUZbnZmu5j1nuD09ofWYtJN19flZ6tSmsk5D8zFnp4/gzzmU32vr4sIGPV/+LTZadfd4/nBxlsaut202ONtszYQTvslH"
                                     "ZVnbK+5JK3pKPa2eUc+qc+o5dV49r15QL6qX1MvqFfWquqBeU6+rN9Sb6i31tnpHvaveU++rD9RF9aH6SH2sPlGfqs/U5+qS"
                                     "+kJ9qb5SX6tv1LfqO3VZfa9+UD+qn9TP6hf9ghZ6oee/sAU/8pnZz+Hiem6/v7pnU9yPiIiIiIiIiIiIiIiIiIiIiIiIiIiI"
                                     "iIiIiIiIiIiIiIiIiIiIiIiIiIiIiIiI+D9bvJ2/eN97cTaSv/E9tnz8XrcD1V0/zJIV+8eRrMTrg+W/m9T6O0r7w9+3VPb5"
                                     "Y2iUjtH8fxrE3YnVrX54bHP6573VBUvj6lYfYWCtrxbz/HygdL4mnu+1tk3brNVsj01Zw+wXPNpIi2xhAAA=");
    // The stream reads straight from the memory of zip without a copy, so zip has to outlive it.
    juce::MemoryInputStream in (zip.getData(), zip.getDataSize(), false);
    juce::GZIPDecompressorInputStream font (&in, false, juce::GZIPDecompressorInputStream::gzipFormat);
    const auto file = test::temporaryFolder().getChildFile ("Made.ttf");
    // The output stream lives only for this statement. Its end writes out what is still buffered,
    // so the file is complete before it is returned.
    juce::FileOutputStream (file).writeFromInputStream (font, -1);
    return file;
}

// Puts further tables into a copy of DejaVu Sans Mono, so that the rest of the font stays sound
// and only the added tables matter. Each one adds a record of 16 bytes to the directory, hence two
// of them move all the old contents by 32.
static File fontWith (std::initializer_list<std::pair<const char*, juce::MemoryBlock>> added)
{
    constexpr int head = 12, record = 16, numberAt = 4, placeInRecord = 8;
    juce::MemoryBlock font;
    File ("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf").loadFileAsData (font);
    const auto* bytes = font.begin();
    const int number = juce::ByteOrder::bigEndianShort (bytes + numberAt), size = (int) font.getSize(), moved = record * (int) added.size();
    juce::MemoryOutputStream out;
    out.write (bytes, numberAt);
    out.writeShortBigEndian (short (number + (int) added.size()));
    out.write (bytes + numberAt + 2, head - numberAt - 2);

    for (const auto* at = bytes + head; at < bytes + head + record * number; at += record)
    {
        out.write (at, placeInRecord);
        out.writeIntBigEndian ((int) juce::ByteOrder::bigEndianInt (at + placeInRecord) + moved);
        out.write (at + placeInRecord + 4, 4);
    }

    // The new tables go to the very end, in the order given, and this has to be the order in which
    // their contents are written below.
    int place = size + moved;

    for (const auto& [name, data] : added)
    {
        out.write (name, 4);
        out.writeIntBigEndian (0);
        out.writeIntBigEndian (place);
        out.writeIntBigEndian ((int) data.getSize());
        place += (int) data.getSize();
    }

    out.write (bytes + head + record * number, size_t (size - head - record * number));

    for (const auto& entry : added)
        out << entry.second;

    const auto file = test::temporaryFolder().getChildFile ("Made.ttf");
    file.replaceWithData (out.getData(), out.getDataSize());
    return file;
}

// The first letter is such a picture.
static File fontOfPictures (int width)
{
    juce::MemoryOutputStream picture, table;
    juce::PNGImageFormat().writeImageToStream (juce::Image (juce::Image::ARGB, width, 2, true), picture);
    // The first letter's data lies between the offsets 12 and 20 plus the size of the picture: 8
    // bytes of head with the kind of picture, then the picture itself. The offsets have only 16
    // bits for the size, which is enough because an empty picture packs to very little.
    table << numbers ({ 1, 1, 0, 1, 0, 12 }) << numbers ({ 20, 72, 0, 12, 0, 20 + (int) picture.getDataSize(), 0, 0 });
    table.write ("png ", 4);
    table << picture.getMemoryBlock();
    return fontWith ({ { "sbix", table.getMemoryBlock() } });
}

// The first letter has so many of the second one in it.
static File fontOfLayers (int number)
{
    juce::MemoryOutputStream table;
    // The head takes 14 bytes and the record of the first letter 6, so the layers start at 20. The
    // number stands in the table twice, once for the whole list and once for the layers of that
    // letter.
    table << numbers ({ 0, 1, 0, 14, 0, 20, number, 0, 0, number });

    for (int i = 0; i < number; ++i)
        table << numbers ({ 1, 0 });

    return fontWith ({ { "COLR", table.getMemoryBlock() }, { "CPAL", numbers ({ 0, 1, 1, 1, 0, 14, 0, 0, 255 }) } });
}

// findHarm returns an empty text for a font that may be used, and otherwise the reason against it.
// Each pair here holds its limit between two sizes, so that ordinary coloured fonts still pass.
TEST (Fonts, ofManyColoursAreNoHarmUnlessTheyAreEndless)
{
    EXPECT_EQ (Fonts::findHarm (fontOfPictures (500)), "");
    EXPECT_TRUE (Fonts::findHarm (fontOfPictures (5000)).contains ("too large pictures"));
    EXPECT_EQ (Fonts::findHarm (fontOfLayers (100)), "");
    EXPECT_TRUE (Fonts::findHarm (fontOfLayers (10000)).contains ("too many colours"));
}

// A string can hold the zero bytes of a font and be searched for byte patterns. If the file can't
// be read, the test is marked as failed and the text is empty.
static std::string readFile (const File& file)
{
    juce::MemoryBlock data;
    EXPECT_TRUE (file.loadFileAsData (data));
    return { data.begin(), data.end() };
}

// Overwrites a name in place, in its one-byte and its UTF-16 form. Both names have to be equally
// long: a longer one would write over what follows, and a shorter one would leave the end of the
// old name. Callers fill up with spaces for that. Only ASCII letters survive the cast.
static void renameIn (const File& font, const juce::String& before, const juce::String& now)
{
    auto bytes = readFile (font);

    for (const bool isWide : { false, true })    // UTF-16
    {
        const auto inFont = [&] (const juce::String& name)
        {
            std::string text;

            for (const auto letter : name)
                text += isWide ? std::string { '\0', (char) letter } : std::string { (char) letter };

            return text;
        };

        for (auto at = bytes.find (inFont (before)); at != bytes.npos; at = bytes.find (inFont (before), at + 1))
            bytes.replace (at, inFont (now).size(), inFont (now));
    }

    EXPECT_TRUE (font.replaceWithData (bytes.data(), bytes.size()));
}

// Sets the rules for fonts that arrive with documents: they mustn't take the place of a family
// that the system has or that documents commonly name, and reading them mustn't take for ever. The
// parts build on shared files such as ofUser, so the files deleted between them matter for the
// checks that follow.
TEST (Fonts, ofStrangersReplaceNoneAndHangNothing)
{
    const File system ("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf");
    EXPECT_TRUE (Fonts::isInstalled (system.getFileName()) && Fonts::isOfSystemFamily (system));
    const auto stranger = test::newFont ("Korvane Othermon"), ofUser = Fonts::folder().getSiblingFile ("truetype/business.ttf");
    EXPECT_FALSE (Fonts::isOfKnownFamily (stranger));
    // Nothing is refreshed after the copy. The font in the user's other folder has to be noticed
    // without it.
    ASSERT_TRUE (ofUser.getParentDirectory().createDirectory() && stranger.copyFileTo (ofUser));
    EXPECT_TRUE (Fonts::isOfSystemFamily (stranger)) << "installed while the program runs";
    ofUser.deleteFile();

    // For the system the long s is one like others. And a font can have another name in an encoding that only some programs read.
    const std::string usual ("\0S\0a\0n\0s", 8), family ("\0\1\0\0\0\0\0\1", 8), inRareEncoding ("\0\1\0\x19\0\0\0\1", 8);

    for (const auto& other : { std::string ("\x01\x7f\0a\0n\0s", 8), std::string ("\0O\0t\0h\0e", 8) })
    {
        const auto alike = test::temporaryFolder().getChildFile ("alike.ttf");
        auto bytes = readFile (system);

        for (auto at = bytes.find (usual); at != bytes.npos; at = bytes.find (usual))
            bytes.replace (at, usual.size(), other);

        // The directory record of the name table gives its offset. The search for the family entry
        // starts there, as the same eight bytes could also stand elsewhere in the file.
        const auto names = juce::ByteOrder::bigEndianInt (bytes.data() + bytes.find ("name") + 8);
        bytes.replace (bytes.find (family, names), family.size(), inRareEncoding);
        ASSERT_TRUE (alike.replaceWithData (bytes.data(), bytes.size()));
        EXPECT_TRUE (Fonts::isOfSystemFamily (alike));
    }

    // These aren't there, and documents that name them, or none, are drawn with others.
    for (auto* name : { "Courier New     ", "Verdana         ", "Georgia         ", "Noto Sans       ", "Noto Serif      ",
                        "Helvetica Neue  ", "Roboto          " })
    {
        const auto font = test::newFont (name);
        EXPECT_TRUE (! Fonts::isOfSystemFamily (font) && Fonts::isOfKnownFamily (font)) << name;
        // The second argument is a name that the font may resemble. Beside "Harbour Bold" Verdana
        // still counts as a known family, but beside "Verdana Bold" it doesn't.
        EXPECT_TRUE (Fonts::isOfKnownFamilyBeside (font, "Harbour Bold")) << name;
        EXPECT_FALSE (Fonts::isOfKnownFamilyBeside (font, juce::String (name).trim() + " Bold")) << name;
    }

    for (auto* name : { "<Sans-Serif>    ", "<Serif>         ", "<Monospaced>    " })    // texts name the usual ones so
        EXPECT_TRUE (Fonts::isOfSystemFamily (test::newFont (name))) << name;

    EXPECT_TRUE (Fonts::isOfKnownFamily (system));
    EXPECT_FALSE (Fonts::isOfKnownFamily (test::newFont ("Impact          ")));

    // Some programs look for the names of faces first. Of a variable font the system makes them of the family and each weight.
    for (const auto& [family, face, isOfOther, isByWeight] : { std::tuple ("Korvane Handmono", "Verdana-Bold  ", true, true),
                                                               { "Ver             ", "Verdana-Bold  ", true, true },
                                                               { "Times New       ", "Roman         ", false, true },
                                                               { "Arial Slab      ", "Arial-SlabBold", false, false } })
    {
        // The same font is judged three times: with a new family name, then with a new face name,
        // then as a variable font whose added style bears the face name. "Times New" with the face
        // "Roman" passes at first, but family and style together read "Times New Roman" and are
        // refused. "Arial Slab" with "Arial-SlabBold" passes throughout.
        const auto subtitles = test::newFont ("Korvane Handmono");
        renameIn (subtitles, "Korvane Handmono", family);
        EXPECT_FALSE (Fonts::isOfKnownFamily (subtitles)) << family;
        renameIn (subtitles, "KorvaneHandmon", face);
        EXPECT_EQ (Fonts::isOfKnownFamily (subtitles), isOfOther) << family;
        makeVariable (subtitles, 6);
        EXPECT_EQ (Fonts::isOfKnownFamily (subtitles), isByWeight) << family;
    }

    // It has more letters than the usual one of even width, and is newer than all.
    const auto large = test::temporaryFolder().getChildFile ("large.ttf");
    auto ofSans = readFile (system.getSiblingFile ("DejaVuSans.ttf"));
    ofSans[juce::ByteOrder::bigEndianInt (ofSans.data() + ofSans.find ("head") + 8) + 5] = 99;    // its version
    ASSERT_TRUE (large.replaceWithData (ofSans.data(), ofSans.size()));
    // Both spellings have to go, with and without the space, or the font would still be taken for
    // the system's DejaVu Sans by its face name.
    renameIn (large, "DejaVu Sans", "Korvane Big");
    renameIn (large, "DejaVuSans", "KorvaneBig");
    EXPECT_FALSE (Fonts::isOfKnownFamily (large));

    // The user has a font for a script that the usual ones lack, and the newer one would draw it in its place: it is bold, and has the usual
    // letters as well.
    const auto withFaces = [] (const char* name, char lastLetter, short weight)
    {
        const auto font = test::newFont (name);
        auto bytes = readFile (font);
        const std::string digits ("\0\1\xd7\xf6\0\1\xd7\xff", 8), faces ("\0\1\xf9\x10\0\1\xf9\x19", 8);    // the last of its characters
        const std::string letters ("\0\0\0 \0\0\0~", 8);
        EXPECT_TRUE (bytes.find (digits) != bytes.npos && bytes.find (letters) != bytes.npos);
        // Both ranges have ten characters, 0x1d7f6 to 0x1d7ff and 0x1f910 to 0x1f919, so the
        // letters they lead to stay the same and the table keeps its size.
        bytes.replace (bytes.find (digits), digits.size(), faces);
        // Changes the end of the range that starts at the space. With 'A' the font loses nearly
        // all usual letters, and with '~' it keeps them.
        bytes[bytes.find (letters) + letters.size() - 1] = lastLetter;
        const auto place = juce::ByteOrder::bigEndianInt (bytes.data() + bytes.find ("OS/2") + 8) + 4;
        bytes[place] = char (weight >> 8);
        bytes[place + 1] = char (weight);
        EXPECT_TRUE (font.replaceWithData (bytes.data(), bytes.size()));
        return font;
    };
    const auto newer = withFaces ("Korvane Newfaces", '~', 700), own = ofUser.getSiblingFile ("faces.ttf");
    EXPECT_FALSE (Fonts::isOfKnownFamily (newer));
    const auto inAllPrograms = Fonts::folder().getChildFile ("a.ttf");    // the first one that the system lists
    ASSERT_TRUE (withFaces ("Korvane Ownfaces", 'A', 400).copyFileTo (own) && inAllPrograms.getParentDirectory().createDirectory()
                  && newer.copyFileTo (inAllPrograms));
    Fonts::refresh();
    // The test asks fontconfig directly from here on, so the library has to read its settings and
    // folders again to see the two new files.
    ASSERT_TRUE (FcInitReinitialize());

    // For general names, regular or bold, the user's own font has to draw the character, though
    // the newer one has it too. Only a text that asks for the newer one by name gets it.
    for (const auto& [text, font] : { std::pair ("sans-serif", own), { "serif", own }, { "monospace", own }, { "sans-serif:bold", own },
                                      { "serif:bold", own }, { "monospace:bold", own }, { "Korvane Newfaces", inAllPrograms } })
    {
        FcPattern* wanted = FcNameParse (reinterpret_cast<const FcChar8*> ((std::string (text) + ":charset=1f910").c_str()));
        // The settings and then the defaults have to be filled in before the match, as fontconfig
        // demands. The rule under test takes effect in this step.
        FcConfigSubstitute (nullptr, wanted, FcMatchPattern);
        FcDefaultSubstitute (wanted);
        FcResult result = FcResultMatch;
        FcPattern* drawn = FcFontMatch (nullptr, wanted, &result);
        FcChar8* file = nullptr;
        ASSERT_EQ (FcPatternGetString (drawn, FC_FILE, 0, &file), FcResultMatch);
        // The path belongs to the matched pattern, so it has to be compared before that is
        // destroyed.
        EXPECT_EQ (juce::String::fromUTF8 (reinterpret_cast<const char*> (file)), font.getFullPathName()) << text;
        FcPatternDestroy (drawn);
        FcPatternDestroy (wanted);
    }

    EXPECT_FALSE (Fonts::isOfKnownFamily (newer)) << "none has to be refused for its letters";

    // Earlier versions had a part of this rule. What the user has written there stays.
    const auto rule = File (std::getenv ("HOME")).getChildFile (".config/fontconfig/conf.d/60-tessary.conf");
    // Fixed line ends let the files be compared with the rule as Fonts writes it.
    const auto write = [&] (const juce::String& text) { return rule.replaceWithText (text, false, false, "\n"); };
    const auto now = rule.loadFileAsString(), ofHisOwn = now.replace (">0<", ">1<");
    auto earlier = juce::StringArray::fromLines (now);

    // Goes backwards, so that removing a line doesn't shift those still to be looked at.
    for (int line = earlier.size(); --line >= 0;)
        if (earlier[line].contains ("\"lang\"") || earlier[line].contains ("\"symbol\""))
            earlier.remove (line);

    // A rule that lacks just these lines is recognized and brought up to date. One with a changed
    // value counts as the user's own: it stays as it is, areListedLast says false, and the newer
    // font is then refused.
    EXPECT_TRUE (earlier.size() > 0 && write (earlier.joinIntoString ("\n")) && Fonts::areListedLast());
    EXPECT_EQ (rule.loadFileAsString(), now);
    EXPECT_TRUE (write (ofHisOwn) && ! Fonts::areListedLast());
    EXPECT_EQ (rule.loadFileAsString(), ofHisOwn);
    EXPECT_TRUE (Fonts::isOfKnownFamily (newer)) << "it would draw the user's letters";
    EXPECT_TRUE (rule.deleteFile() && own.deleteFile() && inAllPrograms.deleteFile() && FcInitReinitialize());

    // Programs ask for whole names, too, and some take no notice of hyphens.
    for (auto* name : { "Ver-dana        ", "DejaVu Sans Bold", "-apple-system   " })
        EXPECT_TRUE (Fonts::isOfKnownFamily (test::newFont (name))) << name;

    // The hyphen makes the difference here: unlike "Verdana Bold" above, this name doesn't excuse
    // the font.
    EXPECT_TRUE (Fonts::isOfKnownFamilyBeside (test::newFont ("Verdana         "), "Ver-Dana Hand"));

    const auto installed = Fonts::folder().getChildFile ("sunny.ttf"), sameFace = test::newFont ("Korvane Handmono");
    ASSERT_TRUE (Fonts::folder().createDirectory() && test::newFont ("Korvane Sunnymon").copyFileTo (installed));
    // The families differ, and so do the faces until the next line gives both the same face name.
    // After that the installed file counts as its twin, although the family names still differ.
    EXPECT_EQ (Fonts::findTwin (sameFace), File());
    renameIn (sameFace, "KorvaneHandmon", "KorvaneSunnymo");
    EXPECT_EQ (Fonts::findTwin (sameFace), installed);
    EXPECT_TRUE (installed.deleteFile());

    const auto variable = installed.getSiblingFile ("variable.ttf");
    ASSERT_TRUE (test::newFont ("Sunny           ").copyFileTo (variable));
    // Entry 2 of the names holds the style, so this file offers "Sunny" in a weight called "Book".
    // A plain font named "Sunny Book" then collides with it.
    makeVariable (variable, 2);
    const auto likeWeight = test::newFont ("Sunny Book      "), listedLater = likeWeight.getSiblingFile ("weight.ttf");
    EXPECT_TRUE (Fonts::findTwin (likeWeight) == variable && ! Fonts::isOfKnownFamily (likeWeight));
    // The contents are the same as before and only the file name changed: "weight.ttf" sorts
    // behind "variable.ttf", so it is no threat to the variable font and has no twin.
    EXPECT_TRUE (likeWeight.copyFileTo (listedLater) && Fonts::findTwin (listedLater) == File()) << "programs stay with the variable one";
    const auto strangers = test::temporaryFolder().getChildFile ("variable.ttf");
    // The clash is now tried both ways. First the variable font belongs to the user and the plain
    // one is strange, then the plain one is the user's and a weight of the strange variable font
    // has its name.
    ASSERT_TRUE (variable.moveFileTo (ofUser) && ofUser.copyFileTo (strangers));
    EXPECT_TRUE (Fonts::isOfKnownFamily (likeWeight)) << "installed while the program runs";
    ASSERT_TRUE (ofUser.deleteFile());
    EXPECT_FALSE (Fonts::isOfKnownFamily (strangers));
    ASSERT_TRUE (likeWeight.copyFileTo (ofUser));
    EXPECT_TRUE (Fonts::isOfKnownFamily (strangers)) << "one of its weights is called like the user's font";
    EXPECT_TRUE (ofUser.deleteFile());

    EXPECT_EQ (Fonts::findHarm (system), "");
    // Parts multiply with each letter: the last of 4 letters with 10 parts comes to 10 * 10 * 10 =
    // 1000, while the last of 9 letters with 30 parts comes to 30 to the power of 8, about 656
    // billion.
    EXPECT_EQ (Fonts::findHarm (fontOf (4, 10)), "");
    EXPECT_EQ (Fonts::findHarm (fontOf (2, 2, 40)), "");
    EXPECT_TRUE (Fonts::findHarm (fontOf (9, 30)).contains ("too many parts"));

    const auto collection = fontOf (2, 2, 50000);
    // The time covers both calls, as the question for the family also has to cope with a
    // collection of this size.
    const auto start = juce::Time::getMillisecondCounterHiRes();
    EXPECT_TRUE (Fonts::findHarm (collection).contains ("50000 faces"));
    EXPECT_FALSE (Fonts::isOfSystemFamily (collection));
    EXPECT_LT (juce::Time::getMillisecondCounterHiRes() - start, 10000);

    EXPECT_EQ (Fonts::findHarm (fontOf (2, 2, 1, 20)), "");
    EXPECT_TRUE (Fonts::findHarm (fontOf (2, 2, 1, 300)).contains ("to list"));
    // Both files have the same names, but their list is too long to be read, and then the answer
    // is no.
    EXPECT_FALSE (Fonts::areOfOneFamily (fontOf (2, 2, 1, 300), fontOf (2, 2, 1, 300))) << "nobody waits for its names";

    EXPECT_TRUE (Fonts::findHarm (fontOfManyCharacters()).contains ("to list"));
    EXPECT_EQ (Fonts::findHarm (fontOf (2, 2, 1, 0, 2)), "");
    EXPECT_TRUE (Fonts::findHarm (fontOf (2, 2, 1, 0, 30)).contains ("to list"));

    EXPECT_EQ (Fonts::findHarm (fontOf (2, 2, 1, 0, 2, 1000)), "");
    EXPECT_TRUE (Fonts::findHarm (fontOf (2, 2, 1, 0, 65000, 500'000)).contains ("to list"));
    const auto endless = fontOf (2, 2, 3, 0, 65000, 500'000);
    EXPECT_TRUE (Fonts::findHarm (endless).contains ("to list"));

    for (const auto& font : { system, endless })
    {
        juce::MemoryBlock contents;
        EXPECT_TRUE (font.loadFileAsData (contents));
        // Asked twice, because the answer for the same contents has to stay the same when the
        // question is repeated.
        EXPECT_EQ (Fonts::isReadInTime (font, contents), font == system);
        EXPECT_EQ (Fonts::isReadInTime (font, contents), font == system);
    }

    EXPECT_EQ (Fonts::findHarm (fontOfPrograms (8, 200)), "") << "as of a brush, with ten thousand points each";
    EXPECT_TRUE (Fonts::findHarm (fontOfPrograms (200, 8)).contains ("take too long"));    // FreeType gives up on one after a while
    EXPECT_EQ (Fonts::activate (fontOf (9, 30)), 0u);

    // The system has it under another name. It isn't needed, and only the first of many texts finds that out.
    const auto renamed = test::temporaryFolder().getChildFile ("Renamed.ttf");
    ASSERT_TRUE (system.copyFileTo (renamed));
    EXPECT_GT (Fonts::activate (renamed), 0u);
    // Stays in force to the end of the test. The second activation still has to succeed, which it
    // can only do without storing another copy.
    const FullDrive nothingIsCopied;
    EXPECT_GT (Fonts::activate (renamed), 0u);
}

// A disc can bring many that keep a core busy for hours.
TEST (Fonts, thatTakeTooLongToOpenAreNeverWaitedFor)
{
    // The setter restores the usual limit when the test ends, so the other tests keep their
    // patience.
    const juce::ScopedValueSetter<double> lessPatience (Fonts::longestOpening, 0.05);
    const auto font = fontOf (2, 2, 1, 0, 0, 0, 40'000);
    // The work of the readers is taken off, which leaves what this process spent itself. That has
    // to stay small even though each of the five calls meets a font that is too slow to open.
    const auto getOwnWork = [] { return desktop::secondsOfWork() - desktop::secondsOfReaders; };
    const auto start = getOwnWork();

    for (int i = 0; i < 5; ++i)
        EXPECT_TRUE (Fonts::findHarm (font).contains ("too long to open"));

    EXPECT_LT (getOwnWork() - start, 0.5) << "this thread has opened one";
}

// The libraries look into the file as into memory. Where it ends all of a sudden, the system ends the program.
TEST (Fonts, canBeCutOffWhileTheyAreTested)
{
    const auto font = test::temporaryFolder().getChildFile ("Font.ttf");
    ASSERT_TRUE (File ("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf").copyFileTo (font));
    juce::MemoryBlock whole;
    ASSERT_TRUE (font.loadFileAsData (whole));

    std::atomic<bool> isDone = false;
    // Empties the file and fills it again without a pause, while the loop below reads it. The
    // stream is closed at the end of its statement, so each round leaves the whole font behind.
    std::thread other ([&]
    {
        while (! isDone)
        {
            EXPECT_EQ (truncate (font.getFullPathName().toRawUTF8(), 0), 0);
            std::ofstream (font.getFullPathName().toStdString()).write (whole.begin(), (std::streamsize) whole.getSize());
        }
    });

    // The answers are ignored, as they depend on the moment at which the file was cut. What counts
    // is that the process gets through.
    for (int i = 0; i < 100; ++i)
    {
        Fonts::isOfSystemFamily (font);
        Fonts::findHarm (font);
    }

    // The thread has to be done before the last check. Its final round has restored the file, so
    // the answer is certain again.
    isDone = true;
    other.join();
    EXPECT_TRUE (Fonts::isOfSystemFamily (font));
}

// Fonts found by scanning a folder are tied to their files. The list has to follow when a file is
// moved away, comes back, is emptied or holds something else, and a typeface already in use has to
// go on working.
TEST (Fonts, canBeSwitchedOffAndDamagedWhileTheyAreListed)
{
    using juce::Font;
    const auto font = test::newFont ("Korvane Offswitc"), other = font.getSiblingFile ("Off.ttf");
    const auto isListed = [] { return Font::findAllTypefaceNames().contains ("Korvane Offswitc"); };
    const auto widthOf = [] (const char* letters)
    {
        juce::Typeface::clearTypefaceCache();
        return juce::Typeface::createSystemTypefaceFor (Font ("Korvane Offswitc", 100, Font::plain))->getStringWidth (letters);
    };
    juce::Typeface::scanFolderForFonts (font.getParentDirectory());
    EXPECT_TRUE (isListed() && widthOf ("iii") == widthOf ("mmm"));

    // The new place lies in the scanned folder too, but the folder isn't scanned again, so the
    // name is missing until the file is back.
    ASSERT_TRUE (font.moveFileTo (other));
    EXPECT_NE (widthOf ("iii"), widthOf ("mmm")) << "another font stands in";
    EXPECT_FALSE (isListed());

    ASSERT_TRUE (other.moveFileTo (font));
    EXPECT_TRUE (isListed() && widthOf ("iii") == widthOf ("mmm"));

    // Whoever makes a font writes it anew, in the same place, while a text stands in it.
    const auto inUse = juce::Typeface::createSystemTypefaceFor (Font ("Korvane Offswitc", 100, Font::plain));
    ASSERT_EQ (truncate (font.getFullPathName().toRawUTF8(), 0), 0);
    // The typeface was opened before the file was emptied, so it has to measure letters without
    // going back to the file.
    EXPECT_EQ (inUse->getStringWidth ("iii"), inUse->getStringWidth ("mmm"));

    ASSERT_TRUE (font.replaceWithText ("cut off"));
    EXPECT_NE (widthOf ("iii"), widthOf ("mmm"));
    // Contents that aren't a font give a typeface with an empty name and not a null pointer, since
    // the name is read at once.
    EXPECT_EQ (juce::Typeface::createSystemTypefaceFor ("cut off", 7)->getName(), "");
}

// The letters are scaled by the height of the lines, which a font can state as it likes.
TEST (Fonts, ofThinLinesHaveNoEndlessLetters)
{
    juce::MemoryBlock font;
    ASSERT_TRUE (File ("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf").loadFileAsData (font));
    auto* bytes = static_cast<juce::uint8*> (font.getData());
    const std::string_view contents (font.begin(), font.getSize());
    // Finds the table by its directory record and skips the 4 bytes of its version. There the
    // height above the base line and the depth below it follow, two bytes each: 1 and 0.
    auto* lines = bytes + juce::ByteOrder::bigEndianInt (bytes + contents.find ("hhea") + 8) + 4;
    const juce::uint8 thin[] { 0, 1, 0, 0 };    // above the base line, and below
    std::copy (std::begin (thin), std::end (thin), lines);

    const juce::Font drawn (juce::Typeface::createSystemTypefaceFor (font.getData(), font.getSize()));
    // Scaled strictly by a line of one unit, a letter some thousand units wide would measure ten
    // thousand at this height. Seven letters below 200 show that the scale is bounded.
    EXPECT_LT (drawn.withHeight (10).getStringWidth ("Korvane"), 200);

    juce::Image image (juce::Image::ARGB, 100, 100, true);
    juce::Graphics graphics (image);
    graphics.setFont (drawn.withHeight (10));
    // Drawing is tested apart from measuring, since an outline could still be filled at an
    // enormous size.
    const auto start = desktop::secondsOfWork();
    graphics.drawSingleLineText ("Korvane", 0, 50);
    EXPECT_LT (desktop::secondsOfWork() - start, 0.5);
}

// Every start reads the user's fonts, and the window those whose letters it shows.
TEST (Fonts, thatAServerKeepsBackHoldNobodyUp)
{
    constexpr int longestWaitMs = 20000;
    const auto name = "Korvane Farawayy";
    const auto fonts = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Fonts"), neverSent = fonts.getChildFile ("a.ttf");
    ASSERT_TRUE (fonts.createDirectory().wasOk() && test::newFont (name).moveFileTo (fonts.getChildFile ("b.ttf")));
    // A named pipe stands in for a file that the server doesn't send: whoever opens it for reading
    // waits until someone opens it for writing.
    ASSERT_EQ (mkfifo (neverSent.getFullPathName().toRawUTF8(), 0600), 0);

    juce::WaitableEvent isListed { true };
    std::thread release ([&]    // whoever waits for it for ever
    {
        EXPECT_TRUE (isListed.wait (longestWaitMs));
        // Opening for reading and writing at once doesn't wait for a partner, and it frees a
        // reader that hangs on the pipe. After a scan that went by itself it changes nothing, so
        // the test ends either way.
        const int writer = open (neverSent.getFullPathName().toRawUTF8(), O_RDWR | O_NONBLOCK);
        juce::Thread::sleep (100);
        close (writer);
    });
    juce::Typeface::scanFolderForFonts (fonts);
    isListed.signal();
    release.join();
    // The name comes from b.ttf, so the scan has got past the pipe and still listed the other
    // font.
    EXPECT_TRUE (juce::Font::findAllTypefaceNames().contains (name));

    const auto isOpened = [&] { return juce::Typeface::createSystemTypefaceFor ({ name, 20, juce::Font::plain })->getName() == name; };
    const auto isTested = [&] { return Fonts::isOfFamily (fonts.getChildFile ("b.ttf"), name); };
    // Keeps the old limit and sets a short one in one step. The old one is put back at the end, as
    // other tests use it too.
    const int usualMs = desktop::longestCallMs.exchange (300);
    EXPECT_TRUE (isOpened());

    // The look-up and the family test have to behave alike: while the server is slow the answer is
    // no after a short wait, and once it answers again the same question succeeds, without a new
    // scan.
    for (const std::function<bool()>& isRead : { std::function<bool()> (isOpened), std::function<bool()> (isTested) })
    {
        test::isServerSlow = test::mayWindowWait = true;
        EXPECT_FALSE (isRead());
        test::isServerSlow = test::mayWindowWait = false;
        EXPECT_TRUE (test::pumpUntil (isRead));
    }

    desktop::longestCallMs = usualMs;
    test::mountedDrive = juce::File();
}

// The system lists its fonts once in a program, so these need one of their own.
TEST (Fonts, forTitlesStayUnlessTheyAreOnlySigns)
{
    const auto users = File (std::getenv ("HOME")).getChildFile (".local/share/fonts");
    const auto script = users.getChildFile ("script.ttf"), signs = users.getChildFile ("signs.ttf");
    // Runs in the child process and ends it there, with 0 only if all conditions hold. std::_Exit
    // skips the destructors, so the parent has to delete the two files.
    const auto program = [&]
    {
        const auto ofSigns = test::newFont ("Bauhaus Std     ");
        auto bytes = readFile (ofSigns);
        constexpr int placeOfKind = 30, symbolic = 12;
        // Changes the family class in the OS/2 table, so this font declares itself to be made of
        // signs. It thus doesn't count as the user's font for "fantasy", and Impact takes nothing
        // away, while the script font does count for "cursive" against Zapfino.
        bytes[juce::ByteOrder::bigEndianInt (bytes.data() + bytes.find ("OS/2") + 8) + placeOfKind] = symbolic;
        const bool isMade = users.createDirectory() && test::newFont ("Comic Sans MS   ").copyFileTo (script)
                         && signs.replaceWithData (bytes.data(), bytes.size()) && FcInitReinitialize();
        std::_Exit (isMade && Fonts::isOfKnownFamily (test::newFont ("Zapfino         "))       // would draw what is "cursive"
                     && ! Fonts::isOfKnownFamily (test::newFont ("Impact          ")) ? 0 : 1);    // and this one what is "fantasy"
    };

    // In this style the child starts the test program anew instead of continuing a copy of the
    // process. Fontconfig therefore hasn't listed anything before the fonts are in place.
    GTEST_FLAG_SET (death_test_style, "threadsafe");
    EXPECT_EXIT (program(), testing::ExitedWithCode (0), "");
    EXPECT_TRUE (script.deleteFile() && signs.deleteFile());
}

TEST (Fonts, thatTheSystemCannotListHoldNobodyUp)
{
    const auto neverSent = File (std::getenv ("HOME")).getChildFile (".local/share/fonts/Never sent.ttf");
    const auto program = [&]
    {
        const auto isInstalled = [] { return Fonts::isInstalled ("DejaVuSansMono.ttf"); };
        constexpr unsigned longestWaitSeconds = 20;
        // If the listing hangs in spite of all, the signal ends the child, and the parent sees a
        // failure instead of waiting for ever.
        alarm (longestWaitSeconds);
        desktop::longestCallMs = 300;
        neverSent.getParentDirectory().createDirectory();
        // The pipe has to exist before the first question. With it the listing can't finish within
        // 300 ms, so the first answer has to be no, even for a font that is there.
        const bool isMade = mkfifo (neverSent.getFullPathName().toRawUTF8(), 0600) == 0, isLate = ! isInstalled();
        const int writer = open (neverSent.getFullPathName().toRawUTF8(), O_RDWR | O_NONBLOCK);
        // Success needs all steps: the pipe was made, the first answer came without the list, and
        // after the pipe was opened the same question is answered with yes.
        std::_Exit (isMade && isLate && writer >= 0 && test::pumpUntil (isInstalled) ? 0 : 1);
    };

    GTEST_FLAG_SET (death_test_style, "threadsafe");
    EXPECT_EXIT (program(), testing::ExitedWithCode (0), "");
    EXPECT_TRUE (neverSent.deleteFile());
}
