// Renders the items of a movie line with the engine. The item's composition is copied and gets the real media in place of the
// previews; then each pass writes a file: the picture and, where the item wants them, its alpha and its track matte apart. The item stays
// as it was.
#pragma once

#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/products/kit/RenderInWork.h>

class PassRenderer : public KvItemRenderer, OutputRenderer::Listener
{
public:
    PassRenderer();
    ~PassRenderer() override;

    void prepareItem (KvBatchItemDS&) override;
    bool renderItem (KvBatchItemDS&) override;
    void CancelledRendering() override;
    juce::String GetOutputFilePath() override          { return outputPath; }    // of the picture; a folder for a sequence

protected:
    // What is left to do with the files, on a thread of its own: their drive may be silent by now. The path is that of GetOutputFilePath().
    // False: the render failed after all.
    using EndOfWriting = std::function<bool (GrowingOutput&, juce::String& path)>;

    // One file, or one sequence.
    struct Pass
    {
        juce::String label;                            // in the progress window, behind "Rendering ". The first pass has the item's
        std::unique_ptr<OutputSettings> settings;
        std::function<void (Composition&)> prepare;    // what this pass and those after it leave out. May be empty
        EndOfWriting complete;                         // once it is written. May be empty
        int ownSource = -1;                            // what only this pass shows. It is opened before the first one begins
    };

    // False: renderItem() writes it without the engine.
    virtual bool isDrawn (const KvBatchItemDS&) const  { return true; }

    //---- What a line changes. All work on the copy of the composition.

    // Gives the layers their media. False ends the render, and the user hears what is missing, or why the line refuses. By default a
    // movie for the first layer, and for each layer of sound the effect that is paired with it.
    virtual bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&);

    virtual std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&);
    virtual bool isLoop (const KvVideoProductData&) const;              // behind its last frame comes the first
    virtual int getLayerOfMatte() const                { return 0; }    // the only one that is seen in the pass of the track matte
    virtual std::unique_ptr<OutputRenderer> makeRenderer() const;
    virtual std::pair<int, int> getFrames (const KvVideoItemSettings&) const;    // the first, and the one behind the last
    virtual juce::String getReasonOf (RenderStatusCode failure) const;    // for the user
    virtual juce::String getReasonOfFailedLoad() const;

    //---- Pieces for them

    // The movie of a clip for a layer, whose timing stays. Null: it isn't there. Without a file it is the clip's own.
    Source* bindMovie (Layer&, const KvVideoProductData& clip, std::optional<KvVideoProductData::SourceFile> = {});
    int bindAhead (int layer, const std::function<void (Layer&)>& bind) const;    // the source that the layer would get
    static void takeSpeed (Layer&, const KvVideoItemSettings&);       // with blending and cross dissolve
    static void takeWorkArea (Layer&, const KvVideoItemSettings&);    // of a clip that goes round in it
    bool bindSound (Layer&, const KvProductData& clip, int index);
    bool bindSounds (const KvProductData& clip, Composition&);
    Source& addSource (const Layer&, SOURCE_TYPE);     // with the layer's settings for it. It leaves the project after the render

    // A free path for the movie, or for the folder of a sequence.
    juce::String getFreePath (const KvVideoOutputSettings&, const juce::String& name) const;
    bool refuse (const juce::String& reason);                       // false, with what the user is told
    void finish (bool success, const juce::String& reason = {});    // of the item
    void watchDrive();                                              // and tell the user when it is silent for long

    juce::String outputPath;
    GrowingOutput growing;                             // has the files until the item is done
    std::unique_ptr<juce::Thread> copying;             // of a line that writes an item without the engine

private:
    void changeListenerCallback (const RenderStatus&) override;
    void loadForRender (KvBatchItemDS&);
    bool load (KvBatchItemDS&);
    void dropForeignSources();
    bool loadComposition (int start, int stop);
    juce::String getCommonName (const KvVideoProductData&, const KvVideoItemSettings&, const KvVideoOutputSettings&) const;
    void addMattePass (std::vector<Pass>&, const KvVideoProductData&, const KvVideoOutputSettings&);
    void separateFields();
    FieldOptions findFields (const SourceSettings&);
    void startPass();
    void passIsDone (bool success);
    void passFailed (const juce::String& reason);
    void endWriting (EndOfWriting, std::function<void (bool)> goOn);
    void leave (bool success, const juce::String& told);
    void showStep (const juce::String&);
    void showWhatItWaitsFor();
    juce::File end();                                  // lets go of all that belongs to the item: see RenderInWork
    RenderInWork takeWork();

    std::optional<bool> isLoaded;                      // the next item, or it can't be
    std::atomic<bool> isPreparing { false };           // on the queue's thread, which has all of this then
    std::map<juce::String, FieldOptions> knownFields;

    std::unique_ptr<OutputRenderer> renderer;
    std::unique_ptr<Composition> composition;
    std::vector<Source*> sources;
    std::vector<Pass> passes;
    size_t passesDone = 0;
    std::unique_ptr<juce::Timer> silence;              // since the last news
    std::unique_ptr<juce::Timer> ending;               // looks whether the writing has ended
    juce::String logWord, logWordOfFailures;
    juce::String shownStep, refusal;
};
