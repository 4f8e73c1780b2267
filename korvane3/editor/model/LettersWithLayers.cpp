/*
 * Makes the controller and the model of a text's layer editor on first use and keeps them in step
 * with the font. GetMvcModel chooses the kind of model by isCustomFont when it makes one;
 * fontChanged drops the model once that choice no longer holds, and the next call makes the other
 * kind.
 */
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/editor/model/ProductModels.h>
#include <motionstage/scene/Composition.h>
#include <motionstage/text/editor/CgTextEditor.h>

// Defined here, where the types behind the unique_ptrs are complete.
EditedText::EditedText() = default;
EditedText::~EditedText() = default;

std::vector<Effect*> EditedText::getAllEffects()
{
    std::vector<Effect*> effects;

    for (const auto* layer : getLayersOfLetters().GetAllLayers())
        effects.insert (effects.end(), layer->GetAllEffects().begin(), layer->GetAllEffects().end());

    for (int i = 0; i < getTextEditor().GetNoOfEffects(); ++i)
        effects.push_back (getTextEditor().GetEffectAt (i));

    return effects;
}

Controller& EditedText::GetController()
{
    if (controller == nullptr)
        controller = std::make_unique<Controller>();

    return *controller;
}

K4CompositionModel& EditedText::GetMvcModel()
{
    if (model == nullptr && isCustomFont())
        model = std::make_unique<K4MyFontsModel> (GetController(), *this);
    else if (model == nullptr)
        model = std::make_unique<K4FontsMvcModel> (GetController(), *this);

    return *model;
}

void EditedText::discardModel()    { model = nullptr; }

void EditedText::letterShapesChanged()
{
    if (model != nullptr)
        model->UpdateThumbForAllLayers();
}

void EditedText::fontChanged (UndoRedoInfo wayBack)
{
    if (model == nullptr)
        return;

    if ((model->family == K4CompositionModel::customFonts) != isCustomFont())
        return discardModel();

    // An open drag is dropped with neither a step nor a restore, so what it changed stays.
    model->openGesture.reset();

    if (wayBack.undo != nullptr)
        controller->AddToUndoRedoHistory (std::move (wayBack));
    else
        controller->ClearHistory();
}
