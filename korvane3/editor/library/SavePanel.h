// What all windows have in which a preset is saved: its name, keywords and comment, what is left out of it, and whether it is shared.
// The user's own pictures become textures first; he names them one by one, in a window of the same kind. It writes no files.
#pragma once

#include <korvane3/presets/TextureExporter.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/buttons/UnseenChange.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/text/SkinCaption.h>

class Composition;

class SavePanel : public DialogContent
{
public:
    enum SaveDialogType { SaveFont, SaveLayout, SaveTexture };

    // How a line speaks of what it saves
    struct Wording
    {
        juce::String kind;                                      // "Name your Font"
        juce::String commentCaption, invalidKind, existingKind;
        juce::String uploadCaption, productFolder;              // which holds the terms of sharing; without a caption there is none
        bool savesOnReturn = false;                             // else the key only ends the typing
    };

    // The look is searched for the user's pictures.
    SavePanel (SaveDialogType, Wording, const Composition* look);

    // False: cancelled, but with what was typed until then. The subtitle may be empty.
    static bool describeTextures (std::vector<EffectSaveInfo>&, const juce::String& subTitle);

    void SetDestination (const juce::File& folder, const juce::String& extension);      // where it looks for a preset of the same name
    void SetInfoList (std::vector<EffectSaveInfo>);

    //---- The answers

    juce::String getPresetName() const            { return name.getText().trim(); }
    juce::String getKeywords() const              { return keywords.getText(); }
    juce::String getComment() const               { return comment.getText(); }
    static juce::String getDesigner();                          // the customer who is signed in
    bool ShouldSaveOnlyVisibleLayers() const      { return discardLayers.getToggleState(); }
    bool ShouldSaveOnlyActiveEffects() const      { return discardEffects.getToggleState(); }
    bool ShouldUploadTheFont() const              { return upload.getToggleState(); }

    std::vector<EffectSaveInfo> textureInfos;

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

protected:
    // All that will be packed, so that the user sees what he may give away.
    virtual std::vector<EffectSaveInfo> findPictures() const;

    const SaveDialogType dialogType;
    const juce::Rectangle<int> previewArea { 11, 34, 500, dialogType == SaveLayout ? 380 : 360 };
    juce::Image previewImage;
    KvImageButton seamlessButton { "Check for Tiling Seamlessness" };       // of that picture

private:
    void savePreset();
    EffectSaveInfo& takeDescription();
    bool takeTexture();
    void showTexture (int index);
    void uploadSwitched();
    void setSaveCaption (const char*);

    const Wording wording;
    const Composition* const look;
    juce::File destinationFolder;
    juce::String destinationExtension;
    int currentTexture = 0;
    UnseenChange change { 500 };            // all these windows have their buttons in the same places

    SkinCaption nameCaption, keywordsCaption { "Keywords (separate words with comma)" }, commentCaption,
        agreement { "I agree to abide by the terms & conditions" };
    juce::TextEditor name { "FontName" }, keywords { "Keywords" }, comment { "Comment" };
    CheckButton discardLayers { "Discard Hidden Layers" }, discardEffects { "Discard Unused Effects" }, upload;
    KvImageButton viewAgreement { "View Agreement" }, backButton { "Back" }, saveButton { "Save" }, cancelButton { "Cancel" };
    std::vector<juce::Rectangle<int>> groups;
};

class LYSavePresetDialog : public FakeWindow
{
public:
    LYSavePresetDialog (const juce::String& title, const juce::String& subTitleText) : FakeWindow (title, true), subTitle (subTitleText) {}

    bool run();    // true: the user wants it saved

    void paintOverChildren (juce::Graphics&) override;

    const juce::String subTitle;
};

using CTASaveDialog = LYSavePresetDialog;
