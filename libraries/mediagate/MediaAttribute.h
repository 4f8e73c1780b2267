// What an importer is told about a source, and what it finds out when it opens the media.
#pragma once

#include <mediagate/FieldOptions.h>
#include <qffcodec/QFFDescriptor.h>

enum AlphaType : int { NoAlpha = 0, Ignored = 1, Straight = 2, Premultiplied = 3 };

// The kinds of layer sources, numbered as in stored projects.
enum ImporterMediaType : int
{
    ImporterMediaTypeNone = 0, ImporterMediaTypeMovie = 1, ImporterMediaTypeImage = 2, ImporterMediaTypeSolid = 3,
    ImporterMediaTypeText = 4, ImporterMediaTypeComposition = 5, ImporterMediaTypeFontText = 6, ImporterMediaTypeGlyph = 7
};

// -1 means "not given": the importer fills it in from the media.
struct MediaAttribute
{
    int sourceId = -1;                              // the key in ImportManager
    ImporterMediaType mediaType = ImporterMediaTypeNone;

    juce::String filePath;
    QFFDescriptor _qffDesc;
    bool _usesQFFDescriptor = false;                // the media lies in that container entry, not in the file

    int width = -1, height = -1;                    // the size at which frames are served
    int _bitdepth = -1;
    float pixelAspectRatio = 1.0f;

    int duration = -1;                              // of one run: frames at `fps`, or fields of interlaced media
    int loop = 1;                                   // how many times the media runs, end to end
    float nativeRate = -1.0f;                       // of the media itself
    float fps = -1.0f;                              // at which it is to be read
    FieldOptions fieldSeparation = NoField;

    AlphaType alphaType = Straight;
    bool invertAlpha = false;
    juce::Colour premulColor { 0xff000000 };        // the colour the media was premultiplied against
    juce::Colour solidColor { 0xff000000 };
    juce::Font _glyphFont;
};
