/*
 * Carries data between memory and files, for readers that want a path and for samples taken from
 * real files. Two pairs undo each other: inflated opens what deflated packs, and documentIn takes
 * out a document that asContainer put in. A reader can so be given plain bytes that are packed
 * just before they are read.
 */
#include <fuzz/Inputs.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <fstream>

using juce::File;

File asFile (const Bytes& bytes, const File& file)
{
    file.getParentDirectory().createDirectory();
    // The stream is a temporary, closed at the end of this statement, so whoever gets the path
    // finds the whole file. A file that stood there before is overwritten.
    std::ofstream (file.getFullPathName().toStdString(), std::ios::binary) << bytes;
    return file;
}

Bytes bytesOf (const juce::MemoryOutputStream& out)    { return { static_cast<const char*> (out.getData()), out.getDataSize() }; }

static Bytes allOf (juce::InputStream&& in)
{
    juce::MemoryOutputStream out;
    out << in;
    return bytesOf (out);
}

Bytes bytesOf (const File& file)    { return allOf (juce::FileInputStream (file)); }

Bytes deflated (const Bytes& bytes)
{
    juce::MemoryOutputStream out;
    // The compressor holds back its last bytes until it is destroyed. As a temporary that happens
    // at the semicolon, before the result is copied.
    juce::GZIPCompressorOutputStream (out, 1).write (bytes.data(), bytes.size());
    return bytesOf (out);
}

Bytes inflated (const Bytes& bytes)
{
    juce::MemoryInputStream in (bytes.data(), bytes.size(), false);
    return allOf (juce::GZIPDecompressorInputStream (in));
}

File asContainer (const std::vector<ContainerEntry>& entries, const File& file)
{
    QFFFileWriter writer;

    if (! writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, TzDownloadType::freecontent, qffpassword))
        std::abort();

    // The streams read the entries' bytes in place, without a copy, so the entries have to live
    // until WriteFile is done. An empty entry is left out of the container.
    for (const auto& [name, type, bytes] : entries)
        if (! bytes.empty())
            writer.AddData (std::make_unique<juce::MemoryInputStream> (bytes.data(), bytes.size(), false), name, type);

    writer.WriteFile();
    return file;
}

Bytes documentIn (const File& container, const char* name)
{
    QFFileReader reader;
    reader.LoadFile (container.getFullPathName());
    return PackageFiles::readDocument (reader, name).toStdString();
}

std::vector<Bytes> fixtures (const char* folder, const char* pattern)
{
    std::vector<Bytes> all;

    const auto place = File (juce::String::fromUTF8 (PROJECT_FOLDER)).getChildFile (folder);

    for (const auto& file : place.findChildFiles (File::findFiles, false, pattern))
        all.push_back (bytesOf (file));

    return all;
}

juce::Array<File> demoFiles (const char* pattern)
{
    auto files = getDemoDiscs().findChildFiles (File::findFiles, true, pattern);

    for (auto* folder : { "Packages", "Samples", "Extras" })
        files.addArray (getDemoDiscs().getSiblingFile (folder).findChildFiles (File::findFiles, true, pattern));

    // The file system promises no order. Inputs choose a demo item by its index, so the order has
    // to be the same in each run.
    files.sort();
    return files;
}

Bytes smallPicture (juce::ImageFileFormat&& format)
{
    juce::Image image (juce::Image::ARGB, 9, 7, true);
    image.clear ({ 2, 2, 5, 3 }, juce::Colours::orange);
    juce::MemoryOutputStream out;
    format.writeImageToStream (image, out);
    return bytesOf (out);
}
