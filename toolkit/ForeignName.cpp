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

bool ForeignName::isOrder (const String& name)
{
    constexpr auto namesOfOthers = "ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz0123456789.-";    // "~www-data", "$HOME"
    const auto first = name.trimStart()[0], last = name.trimEnd().getLastCharacter();

    // Editors take "+1 Titles" for a line, and "+1so" for a command, all of which begin with small letters.
    const auto isTitle = [&]
    {
        const auto words = name.substring (1).trimCharactersAtStart ("0123456789");
        const auto letter = words.trimStart()[0];
        return words.length() < name.length() - 1 && ! words.replace ("& ", "").containsAnyOf ("!|<>\";{}[]*?$`~\\%#&@")
            && (letter == 0 || letter > 127 || juce::CharacterFunctions::isUpperCase (letter) || String (".(").containsChar (letter));
    };

    const bool isPattern = name.isNotEmpty() && name.upToLastOccurrenceOf (".", false, false).containsOnly ("~*?+-.");    // "*.mov"
    const bool isPlace = (name[0] == '~' || (name[0] == '$' && ! juce::CharacterFunctions::isDigit (name[1])))
                      && name.substring (1).containsOnly (namesOfOthers);
    return first == '-' || (name[0] == '+' && ! isTitle()) || isPattern || isPlace || String ("|<>").containsChar (first) || last == '|';
}

String ForeignName::withoutOrder (const String& name)
{
    const auto plain = name.trimEnd().endsWithChar ('|') ? name + "_" : name;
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
