// What the user did to the layers on the transform canvas, to be undone and done again.
#pragma once

#include <korvane3/data/records/LayerUserData.h>

class TransformationHistory
{
public:
    // What the canvas and presets change of a layer; the rest of its transformation is left to the panels. What was done by hand no longer
    // follows the size of the canvas.
    struct Placement
    {
        static Placement of (const Layer&);
        static Placement of (const RemixerModelUI&);
        void applyTo (Layer&) const;
        bool operator== (const Placement&) const = default;
        bool isSamePlaceAs (const Placement&) const;

        Vector3<double> position, scale;
        double rotation = 0;
        std::optional<int> opacity;    // none: it stays
        SCALE_TYPE scaleType = kActualSize;
        juce::String presetName = "Custom";
    };

    struct Step
    {
        juce::Uuid layerId;
        Placement before, after;
        bool isNudge = false;       // by an arrow key: those that follow each other are one step

        // Takes the step back or does it again. What the panels changed meanwhile stays, or comes back with the opposite.
        void applyTo (Layer&, bool isUndone);
    };

    void add (const Step&);         // nothing when it changed nothing
    Step* undo();                   // the step to take back, or null
    Step* redo();
    void clear();

    bool canUndo() const            { return done > 0; }
    bool canRedo() const            { return done < steps.size(); }

private:
    std::vector<Step> steps;
    size_t done = 0;                // the others were undone
};
