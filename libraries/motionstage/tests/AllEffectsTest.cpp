/*
 * Runs the effects through what files, copies and damaged data demand of them, finding each by its
 * name. The first two tests share one list of names, so an effect added there is covered by both.
 * One changes the attributes and compares the XML of the original, a copy and a reloaded effect;
 * the other draws with huge numbers. The last compares a list of its own with the names shown to
 * users.
 */
#include "EffectTable.h"

namespace
{
    // Every name by which files and menus ask for an effect.
    constexpr const char* names[] { "ADBE Color Balance 2",
                                    "ADBE Brightness _ Contrast 2",
                                    "CC Threshold",
                                    "CC Threshold RGB",
                                    "ADBE CHANNEL MIXER",
                                    "ADBE HUE SATURATION",
                                    "ADBE Easy Levels",
                                    "ADBE Pro Levels",
                                    "ADBE Threshold",
                                    "ADBE Fast Blur",
                                    "ADBE Box Blur",
                                    "ADBE Channel Blur",
                                    "Unsharpen Mask",
                                    "ADBE Alpha Levels2",
                                    "ADBE Blend",
                                    "CC Composite",
                                    "ADBE Invert",
                                    "ADBE Remove Color Matting",
                                    "ADBE Set Channels",
                                    "ADBE Set Matte2",
                                    "ADBE Shift Channels",
                                    "ADBE Offset",
                                    "ADBE Displacement Map",
                                    "ADBE Mirror",
                                    "CC Toner",
                                    "CC Toner V2",
                                    "ADBE GROW BOUNDS",
                                    "ADBE Tint",
                                    "ADBE Tint V2",
                                    "ADBE Color Balance (HLS)",
                                    "Colorize",
                                    "Colorize V2",
                                    "ADBE Drop Shadow",
                                    "Inner Shadow",
                                    "ADBE Checkerboard",
                                    "ADBE Grid",
                                    "ADBE Ramp",
                                    "ADBE Fill",
                                    "ADBE Emboss",
                                    "ADBE Glo2",
                                    "ADBE Mosaic",
                                    "ADBE Tile",
                                    "CG_Tile",
                                    "ADBE Block Dissolve",
                                    "ADBE Linear Wipe",
                                    "ADBE Radial Wipe",
                                    "CG_BrightnessAndContrast",
                                    "CG_CCToner",
                                    "CG_ChannelMixer",
                                    "CG_ColorBalanceHLS",
                                    "CG_CropAndStroke",
                                    "Motion Tile",
                                    "Pattern Fill",
                                    "CG_ImageFillEffect",
                                    "Gradient_Effect",
                                    "GradientMatte",
                                    "Color Flip Flop",
                                    "TextureMatteEffect",
                                    "CG_TypeliftEffect",
                                    "Texture Flip Flop",
                                    "Power Bevel",
                                    "Power Stroke",
                                    "Extrude",
                                    "Curves",
                                    "Tz_Overlay" };

    // Another value than the one it has, for attributes that have one.
    void change (Attribute& attribute)
    {
        // All parts are changed, whatever the attribute's type, so none has to be known here. The
        // steps differ, so that mixed-up parts show as well: 0, 0, 0 becomes 1, 2, 3. The text is
        // added to rather than replaced, which makes it differ from any it had.
        auto value = attribute.value;
        value.x += 1;
        value.y += 2;
        value.z += 3;
        value.flag = ! value.flag;
        value.colour = { 1, 2, 3, 4 };
        value.text << "changed";
        attribute.value = value;
    }
}

// The XML of the changed effect is the measure for both ways of duplicating it. A value that gets
// lost in either falls back to what a new effect has, and since change() made that a different
// one, the comparison fails.
TEST (AllEffects, FilesAndCopiesHoldEveryValue)
{
    for (auto* name : names)
    {
        const auto effect = Effect::getEffectByName (name);
        // Stops the whole test, unlike the checks below, because the lines that follow use the
        // pointer. The name is printed, as the line alone wouldn't tell which effect it was.
        ASSERT_NE (effect, nullptr) << name;

        for (int i = 0; i < effect->getNumberOfAttribute(); ++i)
            change (*effect->getAttributeAt (i));

        const auto saved = effect->getXmlElement (1);
        // With false the order of the XML attributes counts too, so a copy has to write them in
        // the same order as its original.
        EXPECT_TRUE (effect->CreateCopy()->getXmlElement (1)->isEquivalentTo (saved.get(), false)) << name;

        // Made from the name in the saved element and not from the one in the list, as loading a
        // file would have to do. An effect that saves a name getEffectByName doesn't know is found
        // out here.
        const auto loaded = Effect::getEffectByName (saved->getStringAttribute ("uniqname"));
        ASSERT_NE (loaded, nullptr) << name;
        // Loads into an effect that still has its first values, so nothing from the changed one
        // can hide a value that was passed over.
        EXPECT_TRUE (loaded->LoadDataFromXml (*saved)) << name;
        EXPECT_TRUE (loaded->getXmlElement (1)->isEquivalentTo (saved.get(), false)) << name;
    }
}

// Damaged files hold them.
TEST (AllEffects, DrawWithAbsurdNumbers)
{
    // Both signs are tried, each with a new effect, so that nothing kept from one round can
    // influence the next.
    for (auto* name : names)
        for (const double number : { -1e10, 1e10 })
        {
            const auto effect = Effect::getEffectByName (name);

            // Attributes of type ATTR_POPUP keep the value they came with; the others get the same
            // number three times.
            for (int i = 0; i < effect->getNumberOfAttribute(); ++i)
                if (auto& attribute = *effect->getAttributeAt (i); attribute.type != ATTR_POPUP)
                    attribute.value = { number, number, number };

            // Nothing is compared afterwards: the test passes when both calls return. The second
            // one draws over the result of the first, at a tenth of the scale, so sizes that
            // depend on it are worked out from the same huge numbers again.
            auto picture = test::original();
            effect->render (picture.data(), test::width, test::height);
            effect->render (picture.data(), test::width, test::height, { .scale = 0.1f });
        }
}

TEST (AllEffects, AreKnownToUsersByName)
{
    // The name in files comes first and the one on screen second. They may differ entirely, as
    // with "ADBE Tint V2" and "Duo Colorize", so neither can be derived from the other.
    const std::pair<const char*, const char*> known[]
    {
        { "ADBE Fast Blur", "Blur" }, { "Unsharpen Mask", "Unsharpen Mask" }, { "ADBE Brightness _ Contrast 2", "Brightness/Contrast" },
        { "ADBE HUE SATURATION", "Hue/Saturation" }, { "ADBE Invert", "Invert" }, { "Colorize V2", "Simple Colorize" },
          { "ADBE Tint V2", "Duo Colorize" },
        { "CC Toner V2", "Tri Colorize" }, { "ADBE Fill", "Fill" }, { "ADBE Drop Shadow", "Drop Shadow" }, { "ADBE Offset", "Offset" },
          { "CG_Tile", "Tile" },
        { "CG_ImageFillEffect", "Texture Fill" }, { "Color Flip Flop", "Color Flip Flop" }, { "Texture Flip Flop", "Texture Flip Flop" },
        { "Gradient_Effect", "Gradient Fill" }, { "GradientMatte", "Gradient Alpha" }, { "Tz_Overlay", "Overlay" }
    };

    // The result is used without a check for null, so an entry must be a name that getEffectByName
    // knows. Those above are also in the first list, where the first test makes sure of it.
    for (auto [name, shown] : known)
        EXPECT_EQ (Effect::getEffectByName (name)->GetEffectNameForDisplay(), shown);
}
