// Serves the text of an editor in the look of its font, cropped to what can be seen. A text that is drawn at a new scale is rendered
// again in the background, and appears as it was until then.
#pragma once

#include <mediagate/Importer.h>
#include <motionstage/importers/BackgroundTextRenderer.h>

class Composition;

class TzFontImporter : public Importer
{
public:
    // Both are copied, here and whenever the owner marks the picture as outdated, and must live as long as he does that.
    TzFontImporter (const CgTextEditor*, const Composition* fontComposition);

    bool initWithMedia (const MediaAttribute&) override;
    void setMovieBox (long, long, bool) override {}
    void SetCanvasState (bool isOutdated) override;
    void UnloadResources() override                 { renderer.CancelRendering(); }

    // The canvas gets the picture's size.
    void getFrameAtIndex (Canvas& out, const FrameRequest&) override;

    long getTrimmedWidth() const override           { return getTrimmedSize().x; }
    long getTrimmedHeight() const override          { return getTrimmedSize().y; }
    long getActualTrimmedWidth() const override     { return getActualSize().x; }
    long getActualTrimmedHeight() const override    { return getActualSize().y; }

private:
    void copyText();
    std::shared_ptr<const TextPicture> getPicture() const;
    juce::Point<int> getTrimmedSize() const;
    juce::Point<int> getActualSize() const;

    const CgTextEditor* const sourceEditor;
    const Composition* const fontComposition;

    mutable std::mutex mutex;                       // for the next two
    std::shared_ptr<const CgTextEditor> text;
    std::shared_ptr<const TextPicture> picture;

    std::mutex rendering;                           // of the first picture
    std::optional<std::pair<float, float>> requestedLast;       // scale and down-sampling factor
    const std::shared_ptr<bool> life = std::make_shared<bool>();
    BackgroundTextRenderer renderer;
};
