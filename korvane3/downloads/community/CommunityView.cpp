#include <korvane3/downloads/community/CommunityView.h>

CommunityView::CommunityView (BaseController& toShow) : browser (&toShow)
{
    rows.setItemLayout (0, 185, -0.75, 185);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.25, -0.8, -0.7);
    preview.follow (toShow);

    for (auto* part : std::initializer_list<Component*> { &preview, &bar, &toShow })
        addAndMakeVisible (part);
}

void CommunityView::resized()
{
    Component* parts[] { &preview, &bar, browser };
    rows.layOutComponents (parts, 3, 0, 0, getWidth(), getHeight(), true, true);
}
