// What stills are edited with beside what all video items have. A line of stills adds these to its own settings; the panels for stills
// and the quick export find them there.
#pragma once

#include <FreeImage.h>
#include <toolkit/toolkit.h>

// The numbers are stored.
enum SizeUnit : int          { kPixels = 1, kInches = 2, kCentimeters = 3, kPoints = 4 };
enum ResolutionUnit : int    { kPixelsPerInch = 10, kPixelsPerCentimeter = 11 };

// Of the canvas. The units are those in which the user sees it.
struct StillCanvasValues
{
    int            resolution = -1;           // pixels per inch; -1: none was chosen
    SizeUnit       canvasUnit = kPixels;
    ResolutionUnit resolutionUnit = kPixelsPerInch;
    juce::String   presetName = "Default";
};

// Some stills come with the document that they were made from. A document beside "picture" is what "Quick Export..." offers first; what
// is rendered out of a list is the picture.
enum RenderType : int
{
    kRenderUndecided = 1,                     // stands beside one of the others until the user has chosen
    kRenderPicture   = 2,
    kCopyDocument    = 4,                     // with its layers, ".psd"
    kCopyVectors     = 8                      // ".ai"
};

struct StillOutputValues
{
    enum Quality : int { smooth = 1, crisp = 2, sharp = 3 };

    FREE_IMAGE_FILTER scalingQuality = FILTER_LANCZOS3;
    Quality           imageQuality = crisp;
    int               renderType = kRenderUndecided | kRenderPicture;
    juce::String      documentLocation, vectorLocation;    // folders for copies of those; empty: that of the picture

    // After it was scaled a still is sharpened by so many percent.
    int getSharpening() const    { return imageQuality == smooth ? 0 : imageQuality == crisp ? 35 : 45; }
    static constexpr double sharpenRadius = 1;
    static constexpr int sharpenThreshold = 5;

    RenderType getWhatToRender() const
    {
        return (renderType & kRenderPicture) != 0 ? kRenderPicture : (renderType & kCopyDocument) != 0 ? kCopyDocument
             : (renderType & kCopyVectors) != 0 ? kCopyVectors : kRenderPicture;
    }

    const juce::String& getFolderFor (RenderType what, const juce::String& ofPicture) const
    {
        const auto& own = what == kCopyDocument ? documentLocation : vectorLocation;
        return what == kRenderPicture || own.isEmpty() ? ofPicture : own;
    }
};

// Of a record whose stills may come with a document.
struct StillOriginals
{
    virtual ~StillOriginals() = default;
    virtual RenderType findOriginal() const = 0;    // kRenderPicture: there is none. Asks the catalog
};
