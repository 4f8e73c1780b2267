// The rows of a composition's layers and effects. Rows follow the composition: an action changes only layers and effects, and the
// rows are then matched to them, so that those which stay keep their widgets and folds. What lies in a closed row is built when it is
// first opened.
#pragma once

#include <korvane3/editor/model/EditedValue.h>
#include <korvane3/editor/model/EffectList.h>
#include <korvane3/remixer/SettingsMessage.h>
#include <motionstage/scene/Composition.h>
#include <triadframe/Controller.h>

class EditedText;
class KvBatchItemDS;

// What the row of a layer or an effect stands for, and the rows that hold a layer's effects.
struct LayerEffectInfo : BaseLayerEffectInfo
{
    explicit LayerEffectInfo (Layer& l, Effect* e = nullptr) : layer (l), effect (e) {}

    static const LayerEffectInfo* around (const Combination*);      // of that row, or the nearest above it; null without one

    Layer& layer;
    Effect* const effect;
};

class K4CompositionModel : public K4MvcModel
{
public:
    enum Family { cutOuts, fonts, customFonts };        // they differ in their menus

    K4CompositionModel (Controller&, Composition&, Family, EditedText*);
    ~K4CompositionModel() override;

    Composition& composition;
    const Family family;
    EditedText* const text;                             // null for cut-outs
    KvBatchItemDS* currentBatchItem = nullptr;          // set by the host, as are the next
    bool canSaveFonts = false, canBrowseLibraries = false;

    //---- Rows. They are made when they are first asked for.
    MainHeaderCombination* GetMainCombination (MvcViewType) override;
    Combination* GetCompositeLayerMainCombination() override;
    Combination* GetCombinationForLayer (const Layer&);                 // also for the composite layer; null for one that is out
    MainHeaderCombination& GetLayerOptionsCombination (Layer&);         // in place of the one before. Nothing in the program calls this

    BaseAction* GetKeyPressedAction() override                          { return keyPressAction.get(); }
    BaseAction* GetSelectionAction (SelectedItemType) override          { return selectionAction.get(); }

    virtual bool ShouldShowTransformation() const                       { return false; }

    // Fills a layer's row when it is first opened.
    virtual void addRowsOfLayer (Combination& layerRow, Layer&);

    //---- Layers and effects. Selection lies in them.
    Layer& getCompositeLayer() const                                    { return *composition.GetCompositeLayer(); }
    std::vector<Layer*> getLayers() const;
    std::vector<Layer*> getSelectedOwners() const;                      // the composite layer, or the selected layers from the top
    EffectList effectsOf (Layer&) const;
    void deselectAll();
    void selectOnly (Layer&, Effect* = nullptr);

    //---- After a change
    void refresh();                                                     // rows and views follow
    void edited (const std::vector<Layer*>& changed, VIDEOSETTINGS_MSG = SettingsMessage::effectChanged);    // thumbnails and host too
    void tellHost (int request, std::any payload = {});
    void UpdateThumbForAllLayers();

    // A drag that has changed a value and goes on. It becomes a step of the history when it ends.
    struct Gesture
    {
        juce::int64 widgetId;
        Layer* layer;
        KeptValues before;
    };

    std::optional<Gesture> openGesture;

    // An item may go while a dialog is open.
    std::weak_ptr<void> getLife() const                                 { return life; }

protected:
    virtual void addOptionRows (Combination& compositeArea);

private:
    void CreateParentCombinations();
    void outdateThumbnail (const Layer&);

    std::shared_ptr<MainHeaderCombination> mainCombination, layerOptionsCombination;
    Combination::Ptr compositeLayerMainCombination;
    BaseAction::Ptr selectionAction, keyPressAction;
    const std::shared_ptr<void> life = std::make_shared<bool>();
};
