// What a text takes of the settings of another.
#include <korvane3/products/type/TextSettings.h>

bool LettrifySettings::pasteCanvasSize (const KvItemSettings& copied)
{
    const auto* other = dynamic_cast<const LettrifySettings*> (&copied);

    if (other == nullptr)
        return true;

    const auto& from = other->editor;
    resolution = other->resolution;
    canvasPreset = other->canvasPreset;
    sizeUnit = other->sizeUnit;
    resolutionUnit = other->resolutionUnit;
    editor.SetCanvasSize (from.getCanvasWidth(), from.getCanvasHeight(), true);
    editor.SetBoundsForBoundingBox (from.GetBoundingBoxX(), from.GetBoundingBoxY(), (float) from.getCanvasWidth(),
                                    from.GetBoundingBoxHeight(), true, true);
    return true;
}

static auto describeCanvas (const LettrifySettings& text)
{
    const auto& editor = text.editor;
    const auto& background = editor.getBackground();
    float left, right, top;
    editor.GetIndents (left, right, top);
    return std::tuple (editor.getCanvasWidth(), editor.getCanvasHeight(), text.resolution, text.canvasPreset, text.sizeUnit,
                       text.resolutionUnit, editor.getBox(), editor.GetJustification().getFlags(), left, right, top, background.status,
                       background.isTiled, editor.GetBackGroundColour(), editor.GetBackgroundImagePath(), text.backgroundScaling,
                       text.CustomBGColour);
}

bool LettrifySettings::takeCanvas (const LettrifySettings& other)
{
    if (describeCanvas (*this) == describeCanvas (other))
        return false;

    const auto& from = other.editor;
    pasteCanvasSize (other);
    editor.SetBoundsForBoundingBox (from.GetBoundingBoxX(), from.GetBoundingBoxY(), from.GetBoundingBoxWidth(), from.GetBoundingBoxHeight(),
                                    true, true);
    editor.SetJustification (from.GetJustification(), true);

    float left, right, top;
    from.GetIndents (left, right, top);
    const auto widest = (float) (std::min (editor.getCanvasWidth(), juce::roundToInt (from.GetBoundingBoxWidth())) / 4);
    editor.setIndents (std::min (left, widest), std::min (right, widest), top, false);

    backgroundScaling = other.backgroundScaling;
    CustomBGColour = other.CustomBGColour;
    editor.SetBackGroundColour (from.GetBackGroundColour());
    editor.SetBackgroundStatus (from.getBackground().status);
    editor.SetBackgroundImagePath (from.GetBackgroundImagePath());
    editor.SetBGImage (editor.GetBGImage(), placementOf (backgroundScaling), from.getBackground().isTiled);
    return true;
}

void LettrifySettings::takeFormat (const LettrifySettings& other)
{
    if (const auto form = other.GetXml (false); const auto* format = form->getChildByName ("Font"))
        readFormat (*format);
}

void LettrifySettings::takeFromFile (const KvItemSettings& loaded)
{
    const auto& file = dynamic_cast<const LettrifySettings&> (loaded);
    takeCanvas (file);
    editor.moveCursorTo (editor.getTotalNumChars(), false);
    takeFormat (file);
    editor.takeWordsFrom (file.editor);
}

bool LettrifySettings::pasteSettings (const KvItemSettings& copied)
{
    const auto* other = dynamic_cast<const LettrifySettings*> (&copied);

    if (other == nullptr)
        return true;

    takeCanvas (*other);

    // All words take it, not only those that are typed from now on.
    const auto selection = editor.getSelection();
    editor.moveCursorTo (0, false);
    editor.moveCursorTo (editor.getTotalNumChars(), true);
    takeFormat (*other);

    const auto size = editor.GetCgFont();
    editor.SetFontSizeForSelectedText (size.getHeight(), size.getHorizontalScale(), false, false);
    editor.SetBaseLine (other->editor.GetCgFont().GetBaselineY(), false, false);
    editor.moveCursorTo (selection.getStart(), false);
    editor.moveCursorTo (selection.getEnd(), true);
    return true;
}

bool LettrifySettings::pasteEffects (const KvItemSettings& copied)
{
    const auto* other = dynamic_cast<const LettrifySettings*> (&copied);

    if (other == nullptr)
        return true;

    discardModel();

    const auto copyOf = [&] (const Effect& effect)
    {
        auto copy = effect.CreateCopy();
        sourceInfo.copyEntry (other->sourceInfo, effect, *copy);
        return copy;
    };

    for (int i = 0; i < std::min (composition->GetAllLayers().size(), other->composition->GetAllLayers().size()); ++i)
    {
        auto& layer = *composition->GetLayerAt (i);

        for (const auto* effect : layer.GetAllEffects())
            sourceInfo.RemoveSourceData (effect);

        layer.DeleteAllEffect();

        for (const auto* effect : other->composition->GetLayerAt (i)->GetAllEffects())
            layer.AddEffect (copyOf (*effect));
    }

    for (int i = 0; i < editor.GetNoOfEffects(); ++i)
        sourceInfo.RemoveSourceData (editor.GetEffectAt (i));

    editor.ClearEffects();

    for (int i = 0; i < other->editor.GetNoOfEffects(); ++i)
        editor.AddEffect (copyOf (*other->editor.GetEffectAt (i)), -1);

    refreshLetters();
    return true;
}
