// Draws the default skin from its tables: makeskin TABLES SHARED HEADER [WINDOW]
//   TABLES  folder of images.tsv, colours.tsv, icons.txt and scenes.xml
//   SHARED  receives the skin's files as the program looks for them, each picture also at twice its size.
//           Outside the build it must be empty
//   HEADER  receives the names of all images, so that the compiler can check those that the code asks for
//   WINDOW  receives a window put together from the images, to look at; a small one is the skin's preview

#include <makeskin/SampleWindow.h>
#include <scenery/BuildFolder.h>

enum { folder, fileName, width, height, recipe };       // columns of images.tsv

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
        names.insert (row.cells[fileName]);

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
        const auto words = juce::StringArray::fromTokens (row.cells[recipe], " ", "\"");
        const bool upright = words[1].startsWithChar ('v');
        const auto& thickness = row.cells[upright ? width : height];

        if (words[0] != "strip" || words[1] != style || strip.contains (row.cells[recipe]))
        {
            strip.clear();
            style = words[0] == "strip" ? words[1] : juce::String();
            size = thickness;
        }

        strip.add (row.cells[recipe]);

        if (style.isNotEmpty() && thickness != size)
            row.fail (row.cells[fileName] + " is " + thickness + (upright ? " wide" : " high") + ", its neighbour in the strip " + size);
    }
}

static juce::Image scaled (const juce::Image& picture, int width, int height, float scale)
{
    juce::Image result (juce::Image::RGB, width, height, true, juce::SoftwareImageType());
    juce::Graphics g (result);
    g.setImageResamplingQuality (juce::Graphics::highResamplingQuality);
    g.drawImageTransformed (picture, juce::AffineTransform::scale (scale));
    return result;
}

// A user has such a folder, too, with skins of his own.
static void checkFolder (const juce::File& shared)
{
    const bool isOwn = isOfBuild (shared) && ! shared.getChildFile ("Skins").isSymbolicLink();

    if (! isOwn && shared.getNumberOfChildFiles (juce::File::findFilesAndDirectories) > 0)
        throw std::runtime_error ((shared.getFullPathName() + " isn't empty. Please choose another folder").toStdString());
}

static void run (const juce::File& tables, const juce::File& shared, const juce::File& header, const juce::File& window)
{
    checkFolder (shared);
    const auto images = readTable (tables.getChildFile ("images.tsv"), { "folder", "file", "width", "height", "recipe" });
    const Palette palette (tables.getChildFile ("colours.tsv"));
    const Icons icons (tables.getChildFile ("icons.txt"));
    const Scenes scenes (tables.getChildFile ("scenes.xml"));
    checkStrips (images);

    std::vector<std::pair<juce::Image, juce::Image>> pictures;       // and for screens with twice the pixels

    for (auto& row : images)
    {
        try
        {
            const auto across = row.cells[width].getIntValue(), down = row.cells[height].getIntValue();
            const Recipe drawing (row.cells[recipe]);
            pictures.emplace_back (drawing.draw (across, down, 1, palette, icons, scenes),
                                   drawing.draw (across, down, 2, palette, icons, scenes));
        }
        catch (const std::exception& error)
        {
            row.fail (row.cells[fileName] + ": " + error.what());
        }
    }

    const auto skin = shared.getChildFile ("Skins/default");
    skin.deleteRecursively();                            // no image outlives its row

    for (std::size_t i = 0; i < images.size(); ++i)
    {
        const auto file = folderOf (shared, images[i].cells[folder]).getChildFile (images[i].cells[fileName]);
        write (file, pictures[i].first);
        write (file.getSiblingFile (file.getFileNameWithoutExtension() + "@2x" + file.getFileExtension()), pictures[i].second);
    }

    if (window != juce::File())
    {
        const auto picture = drawSampleWindow (skin, palette, icons, scenes);
        write (window, picture);

        // Its upper part, halved in the last step so that every pixel counts, and a little too wide: the rasteriser doesn't
        // quite fill the last column.
        const auto preview = scaled (scaled (picture, 684, 402, 684.0f / (float) picture.getWidth()), 340, 200, 0.5f);
        write (shared.getChildFile ("Skins/Previews/default.png"), preview);
    }

    write (skin.getChildFile ("Skin.xml"), palette.toXml()->toString());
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
