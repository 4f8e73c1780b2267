/*
 * Compares names in two strengths. `findSameName` evens out only how accents are composed, and
 * looks for such a name in the folders on the way. `formsOf` and `areAlike` go further: `asSeen`
 * reduces a name to what a reader can tell apart, without capitals, invisible signs, and letters
 * of other alphabets that look like Latin ones. The results are for comparing, not for showing or
 * for opening files.
 */
#include <platform/desktop/Answers.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/SameName.h>
#include <climits>

using juce::File;

static juce::String normalize (const juce::String& name, GNormalizeMode mode)
{
    constexpr size_t longest = 2000;    // of any file. To put the marks above one letter in order takes the square of their number

    if (name.getNumBytesAsUTF8() > longest)
        return name;

    // GLib gives null for text that isn't valid UTF-8, and such a name stays as it is.
    const desktop::Owned<char> composed (g_utf8_normalize (name.toRawUTF8(), -1, mode));
    return composed != nullptr ? juce::String::fromUTF8 (composed.get()) : name;
}

juce::String desktop::compose (const juce::String& name)    { return normalize (name, G_NORMALIZE_DEFAULT_COMPOSE); }

// Fillers and the marks that choose one of a letter's forms are no format to Unicode, and can't be seen either.
static bool isInvisible (gunichar letter, GUnicodeType type)
{
    constexpr gunichar others[] { 0x34f, 0x115f, 0x1160, 0x3164, 0xffa0 };
    return type == G_UNICODE_FORMAT || (letter >= 0xfe00 && letter <= 0xfe0f) || std::ranges::find (others, letter) != std::end (others);
}

// Nobody can tell these small or large letters of Russians, Greeks and others from his own.
static juce::String inOneAlphabet (const juce::String& name)
{
    // A letter becomes the Latin one at the same place in its counterpart below, so both texts
    // must stay equally long. The look of the capital can decide: the Russian "н" becomes "h", as
    // its capital looks like H.
    static const auto russian = juce::String::fromUTF8 ("\u0430\u0432\u0435\u0455\u0456\u0458\u043a\u043c\u043d\u043e\u0440\u0441\u0442\u0443\u0445");
    static const auto greek = juce::String::fromUTF8 ("\u03b1\u03b2\u03b5\u03b6\u03b7\u03b9\u03ba\u03bc\u03bd\u03bf\u03c1\u03c4\u03c5\u03c7");
    static const auto others = juce::String::fromUTF8 ("\u04bb\u0501\u051b\u051d\u04cf\u0131\u0261\u0585\u057d\u0578");
    static const auto lisu = juce::String::fromUTF8 ("\ua4d0\ua4d1\ua4d3\ua4d4\ua4d6\ua4d7\ua4d9\ua4da\ua4dc\ua4dd\ua4df\ua4e0\ua4e1"
                                                   "\ua4e2\ua4e3\ua4e6\ua4e7\ua4ea\ua4eb\ua4ec\ua4ee\ua4f0\ua4f2\ua4f3\ua4f4");
    static const auto cherokee = juce::String::fromUTF8 ("\uab7a\u13fc\uabaf\uab70\uab7c\uab90\uab8b\uab75\uab7b\uabb6"
                                                   "\uabae\uab87\uabb2\uab71\uabaa\uab72\uaba9\uab83\uab93");
    return name.replaceCharacters (russian, "abesijkmhopctyx").replaceCharacters (greek, "abezhikmnoptyx")
               .replaceCharacters (others, "hdqwligoun")
               .replaceCharacters (lisu, "bpdtgkjczfmnlsrvhwxyaeiou").replaceCharacters (cherokee, "abcdeghijklmprstvwz");
}

// An example: "A", a tab, a blank, a zero-width space and "b" become "a b". The tab gives a blank,
// the second blank adds none, and the zero-width space goes.
static juce::String asSeen (const juce::String& name)
{
    const auto legal = File::createLegalFileName (name);
    std::string seen;
    bool isPlain = true;    // as most are, of which many may be compared

    for (auto at = legal.getCharPointer(); ! at.isEmpty();)
    {
        const char* const bytes = at.getAddress();
        const auto letter = (gunichar) at.getAndAdvance();
        const auto type = g_unichar_type (letter);
        const bool isBlank = type == G_UNICODE_CONTROL || type == G_UNICODE_SPACE_SEPARATOR || type == G_UNICODE_LINE_SEPARATOR
                          || type == G_UNICODE_PARAGRAPH_SEPARATOR;
        // One letter outside ASCII is enough for the longer way below, even if it is dropped here.
        isPlain = isPlain && letter < 0x80;

        if (! isBlank && ! isInvisible (letter, type))
            seen.append (bytes, size_t (at.getAddress() - bytes));
        else if (isBlank && ! seen.ends_with (' '))
            seen += ' ';
    }

    auto text = juce::String::fromUTF8 (seen.data(), (int) seen.size());

    if (! isPlain)
    {
        // Unicode has plain letters a second time, for formulas and other uses.
        const desktop::Owned<char> small (g_utf8_casefold (normalize (text, G_NORMALIZE_ALL_COMPOSE).toRawUTF8(), -1));
        // The order matters: formulas' letters become plain ones first, then small ones, and
        // folding can take composed letters apart, so they are composed again. The tables come
        // last, as they hold small letters.
        text = inOneAlphabet (desktop::compose (juce::String::fromUTF8 (small.get())));
    }

    // " .Notes. " becomes "notes". A name of nothing but dots and blanks becomes empty, and so
    // like others of that kind.
    return text.toLowerCase().trimCharactersAtStart (". ").trimCharactersAtEnd (". ");
}

// Where files are named after them a slash goes, or becomes a dash.
std::set<juce::String> desktop::formsOf (const juce::String& name)
{
    std::set forms { asSeen (name) };

    // "AC/DC" has the forms "acdc" and "ac-dc", and is found again under either.
    if (name.containsChar ('/'))
        forms.insert (asSeen (name.replaceCharacter ('/', '-')));

    return forms;
}

bool desktop::areAlike (const juce::String& a, const juce::String& b)
{
    const auto ofA = formsOf (a), ofB = formsOf (b);
    // One common form is enough, so this can't be used for grouping: "AC/DC" is like "ACDC" and
    // like "AC-DC", but these two aren't alike.
    return std::any_of (ofA.begin(), ofA.end(), [&] (auto& form) { return ofB.contains (form); });
}

static File findSame (const File& wanted)
{
    if (wanted.exists())
        return wanted;

    // Goes up until a folder exists, at the latest the root, and then looks for one name at a time
    // on the way back down.
    const auto folder = findSame (wanted.getParentDirectory());

    if (folder == File())
        return {};

    // The name can be right as it is when only a folder above it is written differently.
    if (const auto place = folder.getChildFile (wanted.getFileName()); place.exists())
        return place;

    const auto name = desktop::compose (wanted.getFileName());

    // ASCII has one way to write each letter, so listing the folder, which can take long, would
    // find nothing new. Of several entries that match, the first one listed is taken.
    if (! juce::CharPointer_ASCII::isValidString (name.toRawUTF8(), INT_MAX))
        for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (desktop::compose (entry.getFileName()) == name)
                return entry;

    return {};
}

File desktop::findSameName (const File& file)    { return answers (file.getParentDirectory()) ? findSame (file) : File(); }
