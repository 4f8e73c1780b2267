/*
 * Turns a song into the address of its preview, and a category folder into the name used for it on
 * the web. For a song, getLhmWebUrl splits the item name, shortens the length and then puts one
 * question after another to the service until an answer fits. Each question goes through
 * getWebNameForStacks, and the caller waits for the answer. Categories need no network: two
 * ordered lists hold the folder names, and the number in a folder must match the place of its name
 * in the list.
 */
#include <kit/web/uncalled/SongNames.h>
#include <kit/system/DesktopRequests.h>
#include <kit/web/WebLinks.h>
#include <kit/web/WebNames.h>

using juce::String;
using juce::StringArray;

namespace Utilities
{
    String getWebNameForStacks (const String& volume, const String& songName, const String& songLength, bool splitWords)
    {
        return CocoaK3Utils::GetContentsOfURL (KvPathsManager::getInstance()->LHMWebNamesURL + volume
                                               + "&sname=" + getSpaceCharsForUrl (songName, splitWords) + "&slength=" + songLength);
    }

    void getCorrectedParameters (const String& volume, String& songName, String& songLength)
    {
        struct Correction
        {
            const char* catalog;
            const char* web;
        };
        // The left side is compared exactly, so a length has to come without its leading zero:
        // ":30" becomes ":29", but "0:30" would stay as it is.
        static constexpr Correction lengths[] { { ":60", ":59" }, { ":30", ":29" }, { ":15", ":14" } };

        if (StringArray ("LHM1", "LHM2", "LHM3").contains (volume))
        {
            for (auto& length : lengths)
            {
                if (songLength == length.catalog)
                {
                    songLength = length.web;
                    return;
                }
            }
        }
    }

    String getLhmWebUrl (const String& itemName, const String& songLength)
    {
        // Without a colon the whole item name counts as the volume, and the song is empty.
        const auto volume = itemName.upToFirstOccurrenceOf (":", false, false);
        const auto song = itemName.fromFirstOccurrenceOf (":", false, false).trim();
        // "0:30" becomes ":30", the form that getCorrectedParameters looks for; "1:00" stays.
        const auto length = songLength.startsWith ("0:") ? songLength.substring (1) : songLength;
        const auto sameLength = length == "1:00" ? String (":60") : length == ":60" ? String ("1:00") : length;    // written the other way
        auto correctedSong = song, correctedLength = length;
        getCorrectedParameters (volume, correctedSong, correctedLength);

        // The plain values go first, then the other way to write a minute, then the corrected
        // length, each with both settings of splitWords. An answer counts only when it begins with
        // the volume, so that some other text doesn't end up in an address.
        for (auto& [name, duration] : { std::pair (song, length), std::pair (song, sameLength),
                                        std::pair (correctedSong, correctedLength) })
            for (bool splitWords : { false, true })
                if (const auto webName = getWebNameForStacks (volume, name, duration, splitWords); webName.isNotEmpty()
                     && webName.startsWith (volume))
                    return KvPathsManager::getInstance()->LHMPreviewsURL + webName.trim() + ".mp3";

        juce::Logger::outputDebugString ("Failed Item : " + volume + song);
        return {};
    }

    //==============================================================================
    // Folders are numbered in this order.
    static const StringArray& foldersOfFirstVolume()
    {
        // The place in the list is the number of the folder: Piano is fifteenth, hence "15_Piano".
        // A name put in between would shift all that follow. Names are split at spaces and so
        // can't contain one.
        static const auto names = StringArray::fromTokens ("Classical_I Classical_II Country_I Country_II Corporate_Industrial_I "
                                                           "Corporate_Industrial_II Corporate_Industrial_III Atmospheric Hi-Tech Rock "
                                                           "Mellow_I Mellow_II Miscellaneous Nature Piano Christmas Sports_I Sports_II "
                                                           "Sports_III Urban Cool_Stuff_I Cool_Stuff_II Cool_Stuff_III Suspense Wedding_I "
                                                           "Wedding_II Bonus_Remix_I Bonus_Remix_II", false);
        return names;
    }

    static const StringArray& foldersOfLaterVolumes()
    {
        static const auto names = StringArray::fromTokens ("Classical_III Americana Nostalgic_Swing_1 Nostalgic_Swing_2 "
                                                           "Acoustic_Environments Atmospheric_II Fresh_Cut_Flowers_1 Fresh_Cut_Flowers_2 "
                                                           "Sports_4 Sports_5 Classic_Rock Contemporary_Rock Corporate_Industrial_4 "
                                                           "Corporate_Industrial_5 News Entertainment Film_1 Film_2 NightFall Comedic "
                                                           "Traditional_folk Country_2 Blues GenXer Holidaze Island_Flavor "
                                                           "Funkadelic_Disco Late_Night_Lounge Jazzy_1 Jazzy_2 Jazzy_3 Positively_Mellow_1 "
                                                           "Positively_Mellow_2", false);
        return names;
    }

    String getStrumvaultCategoryNameForWeb (const String& categoryFolder, int volume)
    {
        const auto& folders = volume == 1 ? foldersOfFirstVolume() : foldersOfLaterVolumes();
        const auto name = categoryFolder.substring (3);
        // An unknown name gives -1 and so 0 here, which no folder has.
        const int number = folders.indexOf (name) + 1;

        // The number must fit as well as the name: "15_Piano" passes, "14_Piano" gives an empty
        // result.
        if (number == 0 || categoryFolder != String::formatted ("%02d_", number) + name)
            return {};

        if (volume != 1)
            return name + "_track_";

        // "Classical_II" is classical2_0 there.
        auto words = StringArray::fromTokens (name, "_", {});
        // A Roman numeral counts only as the last word. "Sports_III" gives part 3 and in the end
        // "sports3_0"; without a numeral part is 0 and the words stay.
        const int part = StringArray ("I", "II", "III").indexOf (words[words.size() - 1]) + 1;

        if (part > 0)
            words.set (words.size() - 1, String (part));

        const auto joined = words.joinIntoString ({}).toLowerCase().removeCharacters ("-");
        // "Hi-Tech" ends as "hitech_0", "Bonus_Remix_II" as "bonusremixes2_0".
        return joined.replace ("miscellaneous", "misc").replace ("bonusremix", "bonusremixes") + "_0";
    }
}
