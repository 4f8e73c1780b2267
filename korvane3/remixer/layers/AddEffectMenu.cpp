/*
 * Builds the popup menu of effects from one table and turns the user's choice back into an effect.
 * An item's id is its place in that table plus one, which is how create and getEffect agree, and
 * hiding an entry doesn't shift the ids of the rest. Before it hands an effect out, getEffect
 * hides the parameters that a panel shouldn't show and puts library textures into the fills that
 * take them. It expects an id that create gave, or 0 for a dismissed menu.
 */
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/remixer/layers/InnerParameters.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>

namespace
{
    struct Entry
    {
        const char* caption = nullptr;      // none: a line
        const char* effect = nullptr;       // its unique name
        const char* subMenu = nullptr;
        // The offers that the entry needs. One with a submenu and no offer of its own is for
        // authors; Gradient Fill has a submenu too, but names its offer and so doesn't need a
        // login.
        int offer = subMenu != nullptr ? AddEffectMenu::authorsEffects : 0;
    };

    // An effect shows up here as soon as the engine has one of that name.
    constexpr Entry entries[]
    {
        { "Blur", "ADBE Fast Blur" },
        { "Unsharpen Mask", "Unsharpen Mask" },
        {},
        { "Brightness/Contrast", "ADBE Brightness _ Contrast 2" },
        { "Hue/Saturation", "ADBE HUE SATURATION" },
        { "Invert", "ADBE Invert" },
        {},
        { "Simple Colorize", "Colorize V2" },
        { "Duo Colorize", "ADBE Tint V2" },
        { "Tri Colorize", "CC Toner V2" },
        { "Fill", "ADBE Fill" },
        {},
        { "Drop Shadow", "ADBE Drop Shadow" },
        { "Offset", "ADBE Offset" },
        { "Tile", "CG_Tile", nullptr, AddEffectMenu::tile },
        {},
        { "Texture Fill", "CG_ImageFillEffect", nullptr, AddEffectMenu::textureFill },
        { "Gradient Fill", "Gradient_Effect", "Gradient", AddEffectMenu::gradientFill },
        { "Color Flip Flop", "Color Flip Flop", "Plug-Ins", AddEffectMenu::flipFlops },
        { "Texture Flip Flop", "Texture Flip Flop", "Plug-Ins", AddEffectMenu::flipFlops },

        { "Box Blur", "ADBE Box Blur", "Blur" },
        { "ColorBalance", "ADBE Color Balance 2", "Adjust" },
        { "CCThreshold", "CC Threshold", "Adjust" },
        { "CCThresholdRGB", "CC Threshold RGB", "Adjust" },
        { "ChannelMixer", "ADBE CHANNEL MIXER", "Adjust" },
        { "Threshold", "ADBE Threshold", "Adjust" },
        { "AlphaLevels", "ADBE Alpha Levels2", "Channels" },
        { "ShiftChannels", "ADBE Shift Channels", "Channels" },
        { "Mirror", "ADBE Mirror", "Distort" },
        { "ColorBalanceHLS", "ADBE Color Balance (HLS)", "ImageControl" },
        { "CheckerBoard", "ADBE Checkerboard", "Render" },
        { "CCLightSweep", "CC Light Sweep", "Render" },
        { "Grid", "ADBE Grid", "Render" },
        { "Ramp", "ADBE Ramp", "Render" },
        { "Emboss", "ADBE Emboss", "Stylize" },
        { "Glow", "ADBE Glo2", "Stylize" },
        { "Mosaic", "ADBE Mosaic", "Stylize" },
        { "Tile", "ADBE Tile", "Stylize" },
        { "Emboss", "ADBE Emboss", "Wipe" },
        { "Block Dissolve", "ADBE Block Dissolve", "Wipe" },
        { "Linear Wipe", "ADBE Linear Wipe", "Wipe" },
        { "Radial Wipe", "ADBE Radial Wipe", "Wipe" },
        { "BrightnessAndContrast", "CG_BrightnessAndContrast", "CGEffects" },
        { "CCToner", "CG_CCToner", "CGEffects" },
        { "ChannelMixer", "CG_ChannelMixer", "CGEffects" },
        { "ColorBalanceHLS", "CG_ColorBalanceHLS", "CGEffects" },
        { "CropAndStroke", "CG_CropAndStroke", "CGEffects" },
        { "Overlay", "Tz_Overlay", "Extras" },
        { "Motion Tile", "Motion Tile", "Extras" }
    };
}

juce::PopupMenu AddEffectMenu::create (int offer)
{
    juce::PopupMenu menu, forAuthors;
    std::vector<std::pair<const Entry*, juce::PopupMenu>> subMenus;

    // Without a login the bit goes, and with it the authors' entries and the submenu that would
    // hold them.
    if (! SavePresetLogin::getInstance().isLoggedIn())
        offer &= ~authorsEffects;

    for (int id = 1; auto& entry : entries)
    {
        // An entry shows when none of the bits it needs is missing. Tile needs 1: with offer 17, 1
        // & ~17 is 0 and it shows; with 16 the result is 1 and it stays out.
        if (entry.caption == nullptr)
            menu.addSeparator();
        else if ((entry.offer & ~offer) == 0 && Effect::getEffectByName (entry.effect) != nullptr)
        {
            // Looks at the latest submenu only, so entries of one submenu must stand together in
            // the table. Apart, they would make two submenus of the same name.
            if (entry.subMenu != nullptr
                 && (subMenus.empty() || juce::StringRef (subMenus.back().first->subMenu) != juce::StringRef (entry.subMenu)))
                subMenus.push_back ({ &entry, {} });

            (entry.subMenu != nullptr ? subMenus.back().second : menu).addItem (id, entry.caption);
        }

        // Lines and hidden entries count too: Brightness/Contrast has id 4, after two effects and
        // a line. getEffect relies on it.
        ++id;
    }

    // JUCE takes a submenu by value, so they are attached once they are filled. The first entry
    // decides for the whole submenu: "Plug-Ins" needs 8 and goes to the main menu, "Distort" needs
    // 16 and goes to the authors.
    for (auto& [first, subMenu] : subMenus)
        (first->offer == authorsEffects ? forAuthors : menu).addSubMenu (first->subMenu, subMenu);

    if ((offer & authorsEffects) != 0)
        menu.addSubMenu ("BetaEffects", forAuthors);

    return menu;
}

static juce::StringArray getLibraryTextures()    { return K4LibraryManager::textures().GetAllItemsWithType (kStandardContent); }

static void giveTexture (ImageFillEffect& fill, const juce::String& package)
{
    // An empty name leaves the fill as it is. That happens when the library has no textures, as a
    // JUCE string array gives an empty string for an index that it hasn't got.
    if (package.isNotEmpty())
        LibraryFills::choose (*Fill::of (&fill), juce::File (package));
}

static void fillSwatches (TextureFlipFlopEffect& flipFlop)
{
    const auto textures = getLibraryTextures();

    // With fewer textures than swatches, the remaining swatches are left alone.
    for (int i = 0; i < std::min (textures.size(), FlipFlopEffect::numberOfSwatches); ++i)
    {
        auto fill = std::make_unique<ImageFillEffect>();
        // These fills don't come through getEffect, so nothing else here sets up their controls.
        fill->ShowTextureControls();
        giveTexture (*fill, textures[i]);
        flipFlop.SetTextureFillEffectAtSwatch (std::move (fill), i);
    }
}

std::unique_ptr<Effect> AddEffectMenu::getEffect (int chosen, int offer)
{
    auto effect = chosen > 0 ? Effect::getEffectByName (entries[chosen - 1].effect) : nullptr;

    if (effect == nullptr)
        return nullptr;

    hideInnerParameters (*effect);

    // A flip flop gets its textures whatever the offer is; a single texture fill needs
    // firstTexture.
    if (auto* flipFlop = dynamic_cast<TextureFlipFlopEffect*> (effect.get()))
        fillSwatches (*flipFlop);
    else if (auto* fill = dynamic_cast<ImageFillEffect*> (effect.get()); fill != nullptr && (offer & firstTexture) != 0)
        giveTexture (*fill, getLibraryTextures()[0]);

    return effect;
}
