// What the settings of editing elements share. Which kind an element is isn't stored with them: its record tells.
#pragma once

#include <korvane3/products/elements/ElementRecord.h>
#include <korvane3/products/kit/LineSettings.h>

class ElementSettings : public LineSettings
{
public:
    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;
    void wasReadFromList (const KvProductData&) override;

protected:
    ElementSettings (const SettingsRow&, const SettingsLayout&);
    void fitCanvas (const KvVideoProductData&) override;
    void assignOwnValues (const LineSettings&) override;
    void copyOwnValues (const LineSettings&) override;

    juce::String category;                 // of the item

private:
    void takeKind (const KvProductData&);
};
