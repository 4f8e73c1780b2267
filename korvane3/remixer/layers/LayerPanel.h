// Edits one layer of a composition: how it lies over those below, its transformations, its masks, its effects. The panels of these
// stand inside it and tell it what the user does.
//
// A panel that asks for its removal is taken away at once, and deleted when its message is done; it never deletes itself.
#pragma once

#include <korvane3/data/state/K4UIStateInfo.h>
#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/layers/LayerBlendRow.h>
#include <korvane3/remixer/layers/LayerEffectPanels.h>
#include <korvane3/remixer/layers/LayerHeadings.h>
#include <korvane3/remixer/layers/LayerMaskPanels.h>
#include <korvane3/remixer/layers/LeavingPanels.h>

class Composition;
class KvTransformationsComponent;
class KvVideoCompositionComponent;

class KvLayerComponent : public juce::Component, public KvSettingsNotifier, public KvSettingsTarget, public juce::DragAndDropTarget
{
public:
    enum Section : int
    {
        transformationsSection = 1,
        effectsSection         = 2,
        masksSection           = 4,
        sourceSection          = 8,
        allSections            = 15
    };

    KvLayerComponent (Composition&, Layer&);
    ~KvLayerComponent() override;

    Layer& getLayer() const                             { return layer; }
    juce::Uuid getLayerId() const                       { return layer.uniqueId; }

    // Layers that follow each other and of which one is shown: this panel's. Most panels have only their own.
    struct Alternates
    {
        std::vector<Layer*> layers;
        juce::String groupName;
        int groupId = -1;
    };
    const Alternates& getAlternates() const             { return alternates; }
    void setAlternates (Alternates a)                   { alternates = std::move (a); Refresh(); }

    KvVideoCompositionComponent* getCompositionComponent() const;       // the list, or null

    //---- What is shown. The owner lays the panel out anew afterwards.

    void SetRequiredComponent (int sections);           // a sum of them
    void SetElementModeTabVisible (bool visible)        { titleShown = visible; }       // the row that opens and closes all below it
    void SetShowBlendAndOpacity (bool);
    virtual void SetRightClickOption (bool);            // the layer's name, visibility, menu and keys
    void SetLayerDraggable (bool draggable)             { layerDraggable = draggable; }
    void SetEffectOffer (int offer)                     { effectOffer = offer; }        // a sum of AddEffectMenu::Offer
    virtual int calculateHeight();                      // without a derived panel's own header

    // A panel of the layer's source stands above the other sections, as high as it is.
    virtual void SetSourceComp (std::unique_ptr<juce::Component>);
    virtual juce::Component* GetSourceComp() const      { return sourcePanel.get(); }

    void setUIStateInfo (K4UIStateInfo&);               // which sections stood open; it outlives the panel
    K4UIStateInfo& getUIStateInfo()                     { return *uiState; }

    // A layer that isn't shown changes nothing in the preview, unless a preview shows all of them.
    static void SetIgnoreLayerVisibility (bool);
    bool ShouldSendNotification() const;

    //---- The layer was changed elsewhere

    virtual void Refresh();                             // its name, visibility, blend mode and opacity
    void updateLayerSettings (bool showCustom);         // its transformations too; as edited by hand, or by a preset

    //---- Enabling. While masks are edited nothing else can be, and the other way round.

    void setControlsEnabled (bool);
    void setMaskMode (bool on);

    void SelectMe();                                    // the list selects this layer and no other
    void renameLayer();                                 // by the user, in its place

    LayerEffectPanels effects;
    LayerMaskPanels masks;

    //---- For what stands inside

    void contentsChanged();                             // a panel came, went or has another height
    void pictureChanged();                              // the preview shows it when the layer is seen
    void retire (std::unique_ptr<juce::Component> panel, std::shared_ptr<void> shown = nullptr)
                                                        { leavingPanels.add (std::move (panel), std::move (shown)); }

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragMove (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

    //---- Names of blend modes and track mattes. The interface has two of its own.

    static juce::String GetStringForMode (BlendMode);
    static BlendMode GetModeForString (const juce::String&);        // normal for an unknown name
    static void ConvertToKorvane3BlendNames (juce::StringArray&);   // of the engine

protected:
    int headerTop = 0;                                  // where the rows begin, below a derived panel's own header

private:
    struct Row
    {
        juce::Component* panel;
        int height;
    };
    std::vector<Row> getRows();                         // that are seen now, from the top; builds what is missing

    void buildTransformations();
    void sectionToggled();
    void enableAll();
    bool isMaskMode() const                             { return maskModeButton.getToggleState(); }
    void setBlendMode (BlendMode);
    void setLayerVisible (bool);
    void addEffectFromMenu();
    void showMaskMenu();
    void transformationChanged (VIDEOSETTINGS_MSG, const TransformationPresetData*);
    int getGrabHeight() const                           { return headerTop + (titleShown ? LayerHeading::height : 0); }

    Composition& composition;
    Layer& layer;
    Alternates alternates { { &layer }, {}, -1 };
    K4UIStateInfo ownState;
    K4UIStateInfo* uiState = &ownState;

    int sections = allSections, effectOffer;
    bool titleShown = true, blendRowShown = false, hasCommands = false, layerDraggable = false;
    bool controlsEnabled = true;
    enum { nowhere, above, below } dropMark = nowhere;

    LayerTitle title;
    LayerBlendRow blendRow;
    LayerMenuHeading masksHeading { "Mask mode", "Add Mask", "Add Mask" }, effectsHeading { "Effects", "Fx", "Add Effects" };
    juce::ToggleButton maskModeButton;
    std::unique_ptr<KvTransformationsComponent> transformations;
    std::unique_ptr<juce::Component> sourcePanel;
    LeavingPanels leavingPanels;
};
