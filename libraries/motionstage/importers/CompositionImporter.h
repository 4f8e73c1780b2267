// Serves the frames of another composition of the project, for sources that show one.
#pragma once

#include <mediagate/Importer.h>

class Composition;
class OffscreenRenderer;

class CompositionImporter : public Importer
{
public:
    CompositionImporter();
    ~CompositionImporter() override;

    // False when no composition belongs to the source, and for one that shows itself, whether directly or through others.
    bool initWithMedia (const MediaAttribute&) override;

    // Whether the source's layers are just being opened on this thread: one of them that shows the source stays empty.
    static bool isBeingOpened (int sourceId);

    // While the first of these lives, its thread takes each composition over once, however many layers show it: those that are shown may
    // show others as often.
    class EachOnce
    {
    public:
        EachOnce();
        ~EachOnce();
        JUCE_DECLARE_NON_COPYABLE (EachOnce)

    private:
        std::set<int> taken;    // by their sources
        const bool isFirst;
    };

    // The layers of the composition that show another one get it as it is now. On the thread that edits.
    static void followEdits (Composition&);

    void SetCanvasState (bool isOutdated) override;
    void getFrameAtIndex (Canvas& out, const FrameRequest&) override;

private:
    struct Drawing;
    std::shared_ptr<Drawing> load (const Composition& original);

    std::mutex mutex;
    std::shared_ptr<Drawing> drawing;       // a thread may draw for minutes; the window edits and draws the next one meanwhile
};
