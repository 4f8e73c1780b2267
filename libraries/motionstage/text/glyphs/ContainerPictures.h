// The glyph pictures in one content container. It is opened when a picture is first asked for, by whichever thread that is.
#pragma once

#include <motionstage/text/glyphs/QFontFace.h>
#include <qffcodec/QFFileReader.h>

class ContainerPictures
{
public:
    explicit ContainerPictures (const juce::String& path) : containerPath (path) {}

    const juce::String& getPath() const             { return containerPath; }

    const juce::int64 number = QFontData::newNumber();

    // Null when it is missing or damaged; the next call tries again, as it may be installed meanwhile.
    std::shared_ptr<const QFFileReader> getReader() const;

    // The first of the names that the container has, among entries of these types.
    using Types = std::initializer_list<QFFContentType>;
    std::optional<QFFDescriptor> find (const juce::StringArray& names, Types) const;

    // Without an image when none is there, or it can't be read.
    GlyphPicture read (const juce::StringArray& names, Types) const;

private:
    const juce::String containerPath;
    mutable std::mutex mutex;
    mutable std::shared_ptr<const QFFileReader> reader;
};
