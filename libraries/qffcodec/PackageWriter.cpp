/*
 * Gathers the entries of a package in memory, has a QFFFileWriter make a container of them in a
 * work folder, puts the info document behind its data and only then moves the file to the
 * package's name. A document or picture that fails on its way in clears isComplete, and nothing
 * sets it again, so write refuses from then on.
 */
#include <qffcodec/PackageWriter.h>
#include <markupscan/ForeignXml.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/UnfinishedFile.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/QFFUserDataCreator.h>

static juce::MemoryBlock textOf (const juce::XmlElement& document)
{
    juce::MemoryOutputStream text;
    document.writeTo (text);
    return text.getMemoryBlock();
}

PackageWriter::PackageWriter (const juce::String& uniqueId)    { info.setAttribute ("UniqueID", uniqueId); }

void PackageWriter::add (const juce::String& name, QFFContentType type, juce::MemoryBlock data)
{
    entries.push_back ({ name, type, std::move (data) });
}

void PackageWriter::addDocument (const juce::String& name, const juce::XmlElement& document)
{
    auto text = textOf (document);
    isComplete = isComplete && xml::findHarm ({ text.begin(), text.getSize() }) == nullptr;    // the user would take it for saved
    add (name, QFFContentType::xml, std::move (text));
}

void PackageWriter::addPicture (const juce::String& name, QFFContentType type, const juce::Image& picture, float quality)
{
    juce::MemoryOutputStream data;

    if (! picture.isValid())
        isComplete = false;
    else if (name.endsWithIgnoreCase (".png"))
        isComplete &= juce::PNGImageFormat().writeImageToStream (picture, data);
    else
    {
        // JPEG keeps no alpha, so the picture is drawn over a cleared, black image; a half
        // transparent white pixel comes out as middle grey.
        juce::Image opaque (juce::Image::RGB, picture.getWidth(), picture.getHeight(), true, juce::SoftwareImageType());
        juce::Graphics (opaque).drawImageAt (picture, 0, 0);
        juce::JPEGImageFormat jpeg;
        jpeg.setQuality (quality);
        isComplete &= jpeg.writeImageToStream (opaque, data);
    }

    add (name, type, data.getMemoryBlock());
}

bool PackageWriter::write (const juce::File& package) const
{
    if (! isComplete || package == juce::File() || ! package.getParentDirectory().createDirectory())
        return false;

    // A container notes the name that it is written under, so it gets its own at once, in a folder that nothing lists.
    const desktop::WorkFolder aside (package);
    const auto unfinished = aside.get().getChildFile (package.getFileName());
    desktop::UnfinishedFile whole (package);    // has it on the drive before it takes the place of another
    QFFFileWriter writer;
    bool isWritten = aside.isThere()
                  && writer.LoadUserData ({}, unfinished.getFullPathName(), productId, TzDownloadType::freecontent, qffpassword);

    if (isWritten)
        for (const auto& entry : entries)
            writer.AddData (std::make_unique<juce::MemoryInputStream> (entry.data, false), entry.name, entry.type);

    // The order matters: AddUserData reads the container's index and needs it complete, and the
    // rename must bring the document along. The first step that fails stops the rest, and finish
    // isn't reached.
    isWritten = isWritten && writer.WriteFile()
             && QFFUserDataCreator::AddUserData (unfinished, std::make_unique<juce::MemoryInputStream> (textOf (info)))
             && desktop::inPlace::rename (unfinished, whole.file()) && whole.finish();

    // Lets go of the borrowing streams, also after a failure.
    writer.Unload();
    return isWritten;
}
