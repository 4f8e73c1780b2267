// The rows of an output panel for stills that say how a picture is scaled, and how sharp it becomes.
#pragma once

#include <korvane3/data/records/StillValues.h>
#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class PictureQualityRows
{
public:
    explicit PictureQualityRows (SettingsTable&, const char* scalingCaption = "Scaling Quality");

    static void addScalings (juce::ComboBox&);    // each with the number of its filter

    void show (StillOutputValues*);           // in which changes go at once; null: nothing is edited
    void setEnabled (bool);
    std::function<void()> onChange;           // by the user

private:
    StillOutputValues* values = nullptr;
    juce::ComboBox scaling { "Scaling Quality" }, sharpness { "Image Quality" };
    KvImageToggleButton samples { "Image Quality Samples" };
};
