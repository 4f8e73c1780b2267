// Umbralets: clips of figures with a matte, in three resolutions. The user says once which of them he works with; an item keeps the
// one that it was added in.
#pragma once

#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/LineRecord.h>
#include <korvane3/products/kit/LineSettings.h>
#include <korvane3/products/kit/PassRenderer.h>

class KvUmbraletsProductData : public LineRecordOf<KvUmbraletsProductData, RecordInCategory>
{
public:
    using LineRecordOf::LineRecordOf;

    // A resolution is a folder, on the disc and installed. Another type has none.
    static juce::String GetFolderNameOnInstallationType (InstallationType);

    juce::Point<int> getSize (InstallationType) const;                   // where the catalog doesn't know it, that of the best one
    InstallationType getResolutionOf (int width, int height) const;      // of an item that has this source size

    // The movie or its matte, in such a folder. No path: it isn't there.
    juce::File findIn (const juce::File& folder, const juce::String& name) const;
    juce::File getInstalled (InstallationType) const;
    juce::File getInstalledFolder() const;                               // of the volume; no path: none

    juce::String getPreviewFileName() const override                     { return "Previews/" + getItemID() + ".mov"; }
    juce::String getPreviewsPathInDisc() const override                  { return "Korvane3/" + getPreviewFileName(); }
    juce::String getAttributeText (const juce::String& column) const override;
    bool isValidPath (const juce::String& folderOfResolution) const override;
    std::optional<SourceFile> getTrackMatte() const override;
    int  GetPasteOtionFor (const KvProductData& other) const override;
    double getPixelAspect() const override                               { return 1.0; }
    std::span<const Resolution> resolutions() const override             { return filmResolutions; }
    void fillFromCatalog (const CategoryInformation&, const CatalogRow&) override;

    template <typename Self, typename Archive> static void fields (Self&, Archive&);

    juce::String sourceFileName, matteSourceFolder;                      // of the track matte; only lists of older programs have it
    juce::Point<int> low, medium;
    int          highDiscNum = 0;
    juce::String highDiscID;
    bool         invert = false;
    juce::String matteName, matteContentId;
    juce::String previewColourId;                                        // the figure is drawn in this colour
    bool         canBeOpndWthExtr = true;
    juce::StringArray trapCodeData;                                      // plug-ins that its projects need
    int          dpi = 72;
    int          unknown[6] {};                                          // other programs have values there
};

class KvUmbraletsSettings : public LineSettingsOf<KvUmbraletsSettings>
{
public:
    KvUmbraletsSettings();

    void applySettingsFromProductData (const KvProductData&) override;
    void setPreviewPath (const KvProductData&) override;

protected:
    void writeMisc (SettingsWriter&) const override;
    void readMisc (SettingsReader&) override;

private:
    float number = 1;                                                    // kept for other programs
};

class KvUmbraletsItemOutputSettings : public LineOutputSettingsOf<KvUmbraletsItemOutputSettings>
{
public:
    KvUmbraletsItemOutputSettings();
};

class KvUmbraletsRenderer : public PassRenderer
{
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    bool isLoop (const KvVideoProductData&) const override    { return false; }
};
