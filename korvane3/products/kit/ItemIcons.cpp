/*
 * Turns an item's numbers into a row of marks. getIcons tests them against a fixed order and
 * returns the icons that apply, each of them once; addTo looks up their pictures and tips in a
 * table indexed by Icon, and gives those with a second picture a menu and a click handler if the
 * cell supplied any.
 */
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/frame/ItemsInView.h>
#include <widgetry/skin/SkinImage.h>

namespace
{
    struct Look { SkinImage normal, over; const char* tip = ""; };    // what lights up is a button

    constexpr Look looks[]    // as ItemIcons::Icon
    {
        { "savePreset_Nor.png"_skin,       "savePreset_over.png"_skin, "Collect File" },
        { "QuickExpo_Nor.png"_skin,        "QuickExpo_Over.png"_skin },
        { "alpha_single_icon.png"_skin,    {}, "Has Alpha Channel" },
        { "alpha_double_icon.png"_skin,    {}, "Has Double Alpha Channel" },
        { "Match_Ani_Nor.png"_skin,        "Match_Ani_Ovr.png"_skin },
        { "Ae_Proj_Nor.png"_skin,          "Ae_Proj_Ovr.png"_skin },
        { "Ai_Proj_Nor.png"_skin,          "Ai_Proj_Ovr.png"_skin },
        { "ps_icon_nor.png"_skin,          "ps_icon_over.png"_skin },
        { "Plug-In_Nor.png"_skin },
        { "slidewisps_icon_nor.png"_skin,  "slidewisps_icon_over.png"_skin },
        { "but_track1_off.png"_skin,       "but_track1_on.png"_skin },
        { "but_track2_off.png"_skin,       "but_track2_on.png"_skin },
        { "Premr_Nor.png"_skin,            "Premr_Over.png"_skin },
        { "Motn_Nor.png"_skin,             "Motn_Over.png"_skin },
        { "Vegas_Nor.png"_skin,            "Vegas_Over.png"_skin },
        { "Icon_Entry_Nor.png"_skin,       {}, "Entry only" },
        { "Icon_Loop_Nor.png"_skin,        {}, "Loop only" },
        { "Icon_Exit_Nor.png"_skin,        {}, "Exit only" },
        { "Icon_AllFx.png"_skin,           {}, "Entry Loop and Exit" },
        { "seemless_Hor.png"_skin,         {}, "Horizontally Seamless" },
        { "seemless_ver.png"_skin,         {}, "Vertically Seamless" },
        { "seemless_both.png"_skin,        {}, "Fully Seamless" },
        { "separator.png"_skin },
        { "icon_popup_over.png"_skin,      "icon_popup_over.png"_skin }
    };

    // This catches a row too few or too many, but not two that are swapped: a new icon needs its
    // row at the same position as in the enum, and popUp has to stay last.
    static_assert (std::size (looks) == ItemIcons::popUp + 1);
}

std::vector<ItemIcons::Icon> ItemIcons::getIcons() const
{
    // Up to 7 the bits are taken as they are, so 5 shows animation and vector. 10 counts as
    // animation alone, beside its transition icons; 8, 9 and negative values give no kinds.
    const int kinds = animationType <= 7 ? std::max (0, animationType) : animationType == 10 ? 1 : 0;
    const bool isTransition = animationType == 9 || animationType == 10, hasTransition = (applications & 64) != 0;
    // The separator needs something on its far side: with animationType 1 and nothing described
    // here, it is left out.
    const bool isDescribed = contentType > 0 || (seam >= 2 && seam <= 4) || ! plugIns.isEmpty();

    // The order here is the order of the row. Two bits for one application, such as 1 and 16, make
    // a single icon, as either of them is enough.
    const std::pair<bool, Icon> order[]
    {
        { hasCollectFile, collectFile }, { hasQuickExport, quickExport }, { alphaKind == 1, singleAlpha }, { alphaKind == 2, doubleAlpha },
        { kinds & 1, animation }, { kinds & 2, afterEffects }, { kinds & 4, vector },
        { isTransition, slidewisps }, { isTransition, trackTwo }, { isTransition, trackOne },
        { hasTransition, slidewisps }, { applications & (1 | 16), afterEffects }, { applications & (2 | 32), motion },
        { applications & 8, premiere },
        { applications & 4, vegas }, { hasTransition, trackTwo }, { hasTransition, trackOne },
        { animationType > 0 && isDescribed, separator },
        { contentType == 1, entry }, { contentType == 2, loop }, { contentType == 4, exit }, { contentType == 7, allParts },
        { seam == 2, seamAcross }, { seam == 3, seamDown }, { seam == 4, seamBoth }, { ! plugIns.isEmpty(), plugIn },
        { graphics == 2 || graphics == 3, layered }, { graphics == 1 || graphics == 3, vector }, { hasPopUp, popUp }
    };

    std::vector<Icon> icons;

    for (const auto& [isShown, icon] : order)
        if (isShown)
        {
            // With animationType 9 and applications 72 (64 and 8), slidewisps and both tracks are
            // named twice. The result is slidewisps, premiere, trackTwo, trackOne: premiere ends
            // up before the tracks because their first places are given up.
            std::erase (icons, icon);    // named twice, it has the later place
            icons.push_back (icon);
        }

    return icons;
}

void ItemIcons::addTo (std::vector<RUiThumbnailCell::Mark>& marks) const
{
    using Mark = RUiThumbnailCell::Mark;

    for (const auto icon : getIcons())
    {
        const auto& look = looks[icon];
        // One track is lit at a time and has its second picture even without the mouse. Every
        // value of `track` except 2 lights trackOne.
        const bool isOn = icon == (track == 2 ? trackTwo : trackOne);
        // The reference is good only until the next emplace_back, which may move the marks, so
        // each mark is completed within its own pass.
        auto& mark = marks.emplace_back (Mark { .icon = isOn ? look.over : look.normal,
                                                .tip = icon == plugIn ? "Requires\n" + plugIns.joinIntoString ("\n") : look.tip,
                                                .overIcon = look.over, .place = icon == popUp ? Mark::overPicture : Mark::inRow,
                                                .changesPreview = icon == trackOne || icon == trackTwo });

        // popUp names the same picture twice in the table so that it passes this test and becomes
        // a button.
        if (! mark.overIcon.isValid() || (menuOf == nullptr && clicked == nullptr))
            continue;

        // The functions are copied because the marks may outlive this object, which is often a
        // temporary. What those functions capture themselves must still last as long as the marks.
        // The selection is counted when the menu is made, so it is the current one; with no items
        // in view it counts as one.
        mark.menu = [icon, menuOf = menuOf]
        {
            auto* shown = getItemsInView();
            return makeMenu (menuOf != nullptr ? menuOf (icon) : MenuTable(),
                             { shown != nullptr ? shown->getNumSelectedItems() : 1, true });
        };

        if (clicked != nullptr)
            mark.clicked = [icon, clicked = clicked] { clicked (icon); };
    }
}
