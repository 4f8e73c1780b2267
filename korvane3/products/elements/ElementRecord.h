// What the records of editing elements share. Some elements are photos: they stand still, and their files are pictures.
#pragma once

#include <korvane3/products/kit/LineRecord.h>

class ElementRecord : public RecordInCategory
{
public:
    using RecordInCategory::RecordInCategory;

    static constexpr const char *photo = "Photo", *sd = "SD", *hd = "HD";    // variants

    bool isStill() const override                       { return type == 4 || type == 5; }
    juce::String getVariant() const override            { return isStill() ? photo : categoryId == "HD" ? hd : sd; }
    double getPixelAspect() const override              { return isStill() ? 1.0 : RecordInCategory::getPixelAspect(); }
    juce::String getPreviewFileName() const override;
    juce::File getPreviewIn (const juce::File& folder) const override;

    bool isValidPath (const juce::String& root) const override;
    SourceFile findSource (const juce::String& root) const;    // whatever its kind; the last one that was looked for when there is none

    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;
    std::span<const Resolution> resolutions() const override;
};
