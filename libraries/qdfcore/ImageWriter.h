// Writes a document with layers to a file: QDFWriter in the program's own format, PSDWriter for Photoshop.
#pragma once

#include <qdfcore/ImageReader.h>

class ImageWriter
{
public:
    virtual ~ImageWriter() = default;

    // False: the file can't be written, or the work was ended. An earlier file of that name stays then.
    bool exportImage (const ImageReader&, const juce::File&, const ImageReader::Progress& = {});
    const juce::String& getProblem() const    { return problem; }    // why it can't

protected:
    // Null when the work was ended.
    virtual std::unique_ptr<juce::MemoryOutputStream> write (const ImageReader&, const ImageReader::Progress&) = 0;

private:
    juce::String problem;
};

class QDFWriter : public ImageWriter
{
public:
    explicit QDFWriter (bool withPreview) : writesPreview (withPreview) {}

private:
    std::unique_ptr<juce::MemoryOutputStream> write (const ImageReader&, const ImageReader::Progress&) override;

    const bool writesPreview;      // the flat image, if there is one
};

class PSDWriter : public ImageWriter
{
private:
    std::unique_ptr<juce::MemoryOutputStream> write (const ImageReader&, const ImageReader::Progress&) override;
};
