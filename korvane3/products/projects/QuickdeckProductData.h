// An item of a template package: a project for a host application, an animated element, a texture or a font. Elements and textures end up
// in the batch list as items of the lines that render such things.
#pragma once

#include <korvane3/products/animbench/Animbench.h>
#include <kit/ProductNumbers.h>
#include <kit/database/SqlStatement.h>

class SqlRow;

class QuickdeckProductData : public LineRecordOf<QuickdeckProductData, KvAbkProductData>
{
public:
    explicit QuickdeckProductData (ProductTypes line = kQuickdeck) : LineRecordOf (line) { productType = line; }

    enum Tab { templates, elements, fonts, textures };
    Tab getTab() const;
    bool isShownByPicture() const                                { return getTab() == textures || getTab() == fonts; }
    ProductTypes getOwnLine() const override;                    // transitions have that of their wizard

    // What the catalog lists of the line, narrowed by a condition on its rows.
    static std::unique_ptr<KvBatchItems> list (ProductTypes line, const SqlStatement& condition = {});
    void fillFromPackage (const SqlRow&);

    juce::File GetSourceFolderPath() const;                      // the installed package; no path: none
    juce::File getSourceFolder() const;                          // of the item's set
    juce::String getSourceFolderName() const;                    // below the package
    // The file of an element or texture, or a project of the template. No path: it isn't installed.
    juce::File getSource() const;
    juce::File GetSelectedAudioPreviewFilePath() const;
    juce::File getThumbnail() const;
    juce::File getThumbnailPack() const override                 { return getThumbnail(); }

    juce::String getPreviewFileName() const override;            // below the package

    juce::File GetProductSpecificPreviewFilePath (const juce::File& folder) const override;
    juce::File GetProductSpecificMatteFilePath (const juce::File& folder) const override      { return findProxy (folder, matteName); }
    void getPreviewsInstallPath (juce::String& path, PlayOption&) const override;
    juce::String getDiscIDInDisplayFormat() const override       { return "Disc " + juce::String (discNumber); }
    SourceFile getSourceFile() const override                    { return { {}, itemId + (getTab() == elements ? ".mov" : ".png") }; }
    juce::String getSourceRoot() const override                  { return getSourceFolder().getFullPathName(); }
    ProductTypes storedProductType() const override              { return itemProductType; }    // elements are rendered as another line's
    int  GetPasteOtionFor (const KvProductData& other) const override    { return other.productType == productType ? 2 : 0; }
    int  getNumberOfSounds() const override                      { return sounds.size(); }
    KvProductData* getSound (int index) const override           { return sounds.get (index); }

    int  getSoundChoice() const override
    {
        return sounds.size() > 0 ? std::min (sounds.choice, sounds.size()) : LineRecordOf::getSoundChoice();
    }

    void setSoundChoice (int choice) override                    { sounds.choice = choice; }

    template <typename Self, typename Archive> static void fields (Self&, Archive&);
    bool readProductDataFromFile (juce::InputStream&, ProductTypes, int) override;

    juce::StringArray folders;                                   // that it is shown in, the outermost first
    juce::String tabName, setName;                               // the set's folder, or the file of a font
    juce::String sourceFolderPath;                               // where the package was installed
    juce::String thumbnailImageName, previewName;
    bool isInstalled = false;                                    // with its sources
    int  appType = 0;                                            // HostBits
    int  selectedApp = 0;                                        // whose preview is shown
    int  priority = -1;                                          // among the items of a folder, for which it may stand
    int  fullScreenFrame = -1;

private:
    juce::File findProxy (const juce::File& package, const juce::String& source) const;    // the small copy beside it
};
