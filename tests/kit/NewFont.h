// Fonts that are certainly new to the machine.
#pragma once

#include <testkit/TestKit.h>

namespace test
{
    // A monospaced font under a name that no machine has, so that it is certainly new.
    inline juce::File newFont (const char* name, const char* style = "")
    {
        juce::MemoryBlock data;
        EXPECT_TRUE (juce::File ("/usr/share/fonts/truetype/dejavu/DejaVuSansMono" + juce::String (style) + ".ttf").loadFileAsData (data));
        std::string_view bytes (static_cast<const char*> (data.getData()), data.getSize());

        for (int width : { 1, 2 })    // the font holds its name as bytes and as UTF-16
        {
            const auto wide = [&] (std::string_view text)
            {
                std::string result;

                for (char c : text)
                    result += std::string (std::size_t (width - 1), '\0') + c;

                return result;
            };

            const auto inOneWord = juce::String (name).removeCharacters (" ").paddedRight (' ', 14).substring (0, 14).toStdString();

            using Names = std::pair<std::string, std::string>;

            for (const auto& [former, now] : { Names ("DejaVu Sans Mono", name), { "DejaVuSansMono", inOneWord } })
                for (auto at = bytes.find (wide (former)); at != bytes.npos; at = bytes.find (wide (former)))
                    data.copyFrom (wide (now).data(), int (at), former.size() * std::size_t (width));
        }

        const auto file = test::temporaryFolder().getChildFile (juce::String (name) + style + ".ttf");
        file.replaceWithData (data.getData(), data.getSize());
        return file;
    }
}
