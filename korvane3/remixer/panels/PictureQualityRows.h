// The row of an output panel for stills that says how a picture is scaled, with a button for how sharp it becomes.
#pragma once

#include <korvane3/data/records/StillValues.h>
#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class PictureQualityRows
{
public:
    explicit PictureQualityRows (SettingsTable&);

    void show (StillOutputValues*);           // in which changes go at once; null: nothing is edited
    void setEnabled (bool);
    std::function<void()> onChange;           // by the user

private:
    void chooseSharpness();
    void changed();

    StillOutputValues* values = nullptr;
    juce::ComboBox scaling { "QualityCB" };
    KvImageToggleButton sharpness { "QualityBtn" };
};
