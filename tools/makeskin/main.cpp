// Draws the default skin from its tables: makeskin TABLES SHARED HEADER
//   TABLES  folder of images.tsv, colours.tsv and icons.txt
//   SHARED  receives the skin's files as the program looks for them
//   HEADER  receives the names of all images, so that the compiler can check those that the code asks for

#include <makeskin/Palette.h>

static void write (const juce::File& file, const juce::String& text)
{
    if (file.loadFileAsString() == text)
        return;              // what depends on it is still up to date

    if (! file.getParentDirectory().createDirectory() || ! file.replaceWithText (text, false, false, "\n"))
        throw std::runtime_error (("can't write " + file.getFullPathName()).toStdString());
}

static juce::String headerOf (const std::vector<TableRow>& images)
{
    std::set<juce::String> names;

    for (auto& row : images)
        names.insert (row.cells[1]);

    juce::String text ("// The skin's images by name, sorted. Written by makeskin.\n#pragma once\n\n#include <string_view>\n\n"
                       "namespace skin\n{\n    inline constexpr std::string_view imageNames[] =\n    {\n");

    for (auto& name : names)
        text << "        " << name.quoted() << ",\n";

    return text + "    };\n}\n";
}

static void run (const juce::File& tables, const juce::File& shared, const juce::File& header)
{
    const auto images = readTable (tables.getChildFile ("images.tsv"), { "folder", "file", "width", "height", "recipe" });
    const Palette palette (tables.getChildFile ("colours.tsv"));

    juce::XmlElement skins ("Skins");
    auto* skin = skins.createNewChildElement ("Skin");
    const char* attributes[][2] = { { "Name", "Default" }, { "Type", "Built-in" }, { "Version", "1.0" }, { "size", "0" }, { "zipFile", "" },
                                    { "Preview", "" }, { "CurrentSkin", "true" }, { "Downloaded", "true" } };

    for (auto& [name, value] : attributes)
        skin->setAttribute (name, value);

    write (shared.getChildFile ("Skins/skins.xml"), skins.toString());
    write (shared.getChildFile ("Skins/default/Skin.xml"), palette.toXml()->toString());
    write (header, headerOf (images));
}

int main (int argc, char** argv)
{
    if (argc != 4)
    {
        std::cerr << "makeskin TABLES SHARED HEADER\n";
        return 2;
    }

    const auto file = [&] (int i) { return juce::File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[i])); };

    try
    {
        run (file (1), file (2), file (3));
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << "makeskin: " << error.what() << "\n";
        return 1;
    }
}
