#include <toolkit/ForeignName.h>
#include <algorithm>

using juce::String;

static bool isControl (juce::juce_wchar letter)    { return letter < ' ' || letter == 0x7f; }

static bool isUsableName (const String& name)
{
    constexpr size_t longest = 255;    // in a folder of any file system

    if (name.isEmpty() || name.startsWithChar ('.') || name.getNumBytesAsUTF8() > longest)
        return false;

    for (auto letter = name.getCharPointer(); ! letter.isEmpty(); ++letter)
        if (*letter == '/' || *letter == '\\' || isControl (*letter))
            return false;

    return true;
}

ForeignName::ForeignName (const String& t, Form form) : told (form == path ? t.replaceCharacter ('\\', '/') : t)
{
    const auto names = form == path ? juce::StringArray::fromTokens (told, "/", {}) : juce::StringArray (told);
    constexpr size_t longestPath = 4096;    // of any file; more folders than that are a long way to go
    usable = ! names.isEmpty() && told.getNumBytesAsUTF8() <= longestPath && std::all_of (names.begin(), names.end(), isUsableName);
}

// A shell runs these also within the quotes that people put around each name.
static bool holdsCommand (const String& name)
{
    if (name.isEmpty())    // it has no parts either
        return false;

    using Letters = juce::CharacterFunctions;
    const auto isCommand = [] (const String& text) { return text.length() > 1; };    // "Rock `n` Roll" has none
    const auto endsQuote = [] (const String& behind)
    {
        const auto text = behind.trimStart(), next = text.substring (1).trimStart();
        const bool isTitle = text[0] == '&' && (Letters::isUpperCase (next[0]) || Letters::isDigit (next[0]));    // "\"Heroes\" & Villains"
        return String (";|&").containsChar (text[0]) && ! isTitle;
    };
    const auto parts = juce::StringArray::fromTokens (name, "`", {}), behindQuotes = juce::StringArray::fromTokens (name, "\"", {});
    return name.contains ("$(") || (parts.size() > 2 && std::any_of (parts.begin() + 1, parts.end() - 1, isCommand))
        || std::any_of (behindQuotes.begin() + 1, behindQuotes.end(), endsQuote);
}

// Converters write or read pictures by the number in their place, as "IMG_%04d".
static bool holdsNumber (const String& name)
{
    if (name.isEmpty())
        return false;

    const auto parts = juce::StringArray::fromTokens (name, "%", {});
    return std::any_of (parts.begin() + 1, parts.end(), [] (auto& rest)
    {
        const auto kind = rest.trimCharactersAtStart ("0123456789");
        return kind.startsWithChar ('[') || (kind.startsWithChar ('d') && ! juce::CharacterFunctions::isLetter (kind[1]));
    });
}

bool ForeignName::isOrder (const String& name)
{
    if (holdsCommand (name) || holdsNumber (name))
        return true;

    using Letters = juce::CharacterFunctions;
    constexpr auto small = "abcdefghijklmnopqrstuvwxyz0123456789_.-", capital = "ABCDEFGHIJKLMNOPQRSTUVWXYZ_";
    const auto rest = name.substring (1);
    const auto first = name.trimStart()[0], afterDigits = rest.trimCharactersAtStart ("0123456789")[0];

    // "-6 dB" is none, but "-9T" and "-@" are
    const bool isOption = name[0] == '-' && (rest.isEmpty() || (afterDigits != 0 && ! String (" .,~(").containsChar (afterDigits)));

    // Editors take "+1 Titles" for a line, and "+1so" for a command, all of which begin with small letters.
    const auto isTitle = [&]
    {
        const auto stem = rest.upToLastOccurrenceOf (".", false, false), ending = rest.substring (stem.length());
        const auto words = stem.trimCharactersAtStart ("0123456789.");
        const auto letter = words.trimStart()[0];
        const bool isWord = letter == 0 || letter > 127 || Letters::isUpperCase (letter) || letter == '(';
        return isWord && words.length() < stem.length() && ! ending.containsAnyOf (" ()'")
            && ! rest.replace ("& ", "").containsAnyOf ("!|<>\";{}[]*?$`~\\%#&@");
    };

    // Programs for films read these as addresses: of pieces of other files, or of several of them.
    const auto isAddress = [&]
    {
        const juce::StringArray kinds { "async", "cache", "concat", "concatf", "crypto", "data", "fd", "file", "pipe", "subfile", "tee" };
        return name.containsChar (':') && kinds.contains (name.initialSectionNotContaining (":,"));
    };

    // Packers and Ghostscript take "@a.jpg" for a list of files or orders, and "%pipe%" for a command. To players ":" begins an option.
    constexpr auto signs = "|<>@%:";
    const bool isLength = first == ':' && juce::CharacterFunctions::isDigit (name.trimStart()[1]);    // ":30 Promo"

    const bool isPattern = name.isNotEmpty() && name.upToLastOccurrenceOf (".", false, false).containsOnly ("~*?+-.");    // "*.mov"
    const bool isPlace = (name[0] == '~' && rest.containsOnly (small))    // of another user
                      || (name[0] == '$' && rest.isNotEmpty() && rest.containsOnly (capital));
    return isOption || (name[0] == '+' && ! isTitle()) || isPattern || isPlace || isAddress() || (String (signs).containsChar (first) && ! isLength)
        || name.trimEnd().endsWithChar ('|');
}

String ForeignName::withoutOrder (const String& name)
{
    const auto unnumbered = holdsNumber (name) ? name.replaceCharacter ('%', '-') : name;
    const auto quoted = holdsCommand (unnumbered) ? unnumbered.replace ("$(", "(").replaceCharacters ("`\"", "''") : unnumbered;
    const auto plain = quoted.trimEnd().endsWithChar ('|') ? quoted + "_" : quoted;
    return isOrder (plain) ? "_" + plain : plain;
}

ForeignName ForeignName::adapted (const String& title)
{
    constexpr int mostLetters = 60;    // of up to four bytes, and an extension follows
    String fitting;

    for (auto letter = title.trim().substring (0, mostLetters).getCharPointer(); ! letter.isEmpty(); ++letter)
        fitting += isControl (*letter) || *letter == '/' || *letter == '\\' ? juce::juce_wchar ('-') : *letter;

    return ForeignName (fitting.startsWithChar ('.') ? "_" + fitting : withoutOrder (fitting));
}

juce::File ForeignName::in (const juce::File& folder) const
{
    return usable && folder != juce::File() ? folder.getChildFile (told) : juce::File();
}
