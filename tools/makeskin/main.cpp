// Draws the default skin from its tables: makeskin TABLES SHARED HEADER [WINDOW]
//   TABLES  folder of images.tsv, colours.tsv, icons.txt and scenes.xml
//   SHARED  receives the skin's files as the program looks for them
//   HEADER  receives the names of all images, so that the compiler can check those that the code asks for
//   WINDOW  receives a window put together from the images, to look at; a small one is the skin's preview

#include <makeskin/SampleWindow.h>

static void write (const juce::File& file, const juce::String& text)
{
    if (file.loadFileAsString() == text)
        return;              // what depends on it is still up to date

    if (! file.getParentDirectory().createDirectory() || ! file.replaceWithText (text, false, false, "\n"))
        throw std::runtime_error (("can't write " + file.getFullPathName()).toStdString());
}

static void write (const juce::File& file, const juce::Image& image)
{
    juce::MemoryOutputStream data;
    const bool encoded = file.hasFileExtension ("jpg") ? juce::JPEGImageFormat().writeImageToStream (image, data)
                                                       : juce::PNGImageFormat().writeImageToStream (image, data);

    if (! encoded || ! file.getParentDirectory().createDirectory() || ! file.replaceWithData (data.getData(), data.getDataSize()))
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

// The folder column holds a group of the skin's images, or the folder of a product line.
static juce::File folderOf (const juce::File& shared, const juce::String& name)
{
    if (name.startsWith ("product/"))
        return shared.getChildFile ("Product_Specific").getChildFile (name.fromFirstOccurrenceOf ("/", false, false));

    return shared.getChildFile ("Skins/default/Resource").getChildFile (name);
}

// The pieces of one strip stand in neighbouring rows, each once, and must fit together.
static void checkStrips (const std::vector<TableRow>& images)
{
    juce::StringArray strip;
    juce::String style, size;

    for (auto& row : images)
    {
        const auto words = juce::StringArray::fromTokens (row.cells[4], " ", "\"");
        const bool upright = words[1].startsWithChar ('v');

        if (words[0] != "strip" || words[1] != style || strip.contains (row.cells[4]))
        {
            strip.clear();
            style = words[0] == "strip" ? words[1] : juce::String();
            size = row.cells[upright ? 2 : 3];
        }

        strip.add (row.cells[4]);

        if (style.isNotEmpty() && row.cells[upright ? 2 : 3] != size)
            row.fail (row.cells[1] + " is " + row.cells[upright ? 2 : 3] + (upright ? " wide" : " high") + ", its neighbour in the strip " + size);
    }
}

static void run (const juce::File& tables, const juce::File& shared, const juce::File& header, const juce::File& window)
{
    const auto images = readTable (tables.getChildFile ("images.tsv"), { "folder", "file", "width", "height", "recipe" });
    const Palette palette (tables.getChildFile ("colours.tsv"));
    const Icons icons (tables.getChildFile ("icons.txt"));
    const Scenes scenes (tables.getChildFile ("scenes.xml"));
    checkStrips (images);

    shared.getChildFile ("Skins/default").deleteRecursively();      // no image outlives its row

    for (auto& row : images)
    {
        try
        {
            const auto image = Recipe (row.cells[4]).draw (row.cells[2].getIntValue(), row.cells[3].getIntValue(), palette, icons, scenes);
            write (folderOf (shared, row.cells[0]).getChildFile (row.cells[1]), image);
        }
        catch (const std::exception& error)
        {
            row.fail (row.cells[1] + ": " + error.what());
        }
    }

    if (window != juce::File())
    {
        const auto picture = drawSampleWindow (shared.getChildFile ("Skins/default"), palette, icons, scenes);
        write (window, picture);
        write (shared.getChildFile ("Skins/Previews/default.png"),
               picture.getClippedImage (picture.getBounds().withHeight (picture.getWidth() * 200 / 340)).rescaled (340, 200, juce::Graphics::highResamplingQuality));
    }

    write (shared.getChildFile ("Skins/default/Skin.xml"), palette.toXml()->toString());
    write (header, headerOf (images));
}

int main (int argc, char** argv)
{
    if (argc != 4 && argc != 5)
    {
        std::cerr << "makeskin TABLES SHARED HEADER [WINDOW]\n";
        return 2;
    }

    const juce::ScopedJuceInitialiser_GUI fonts;        // needs no display
    const auto file = [&] (int i) { return juce::File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[i])); };

    try
    {
        run (file (1), file (2), file (3), argc > 4 ? file (4) : juce::File());
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << "makeskin: " << error.what() << "\n";
        return 1;
    }
}
