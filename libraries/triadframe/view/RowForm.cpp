/*
 * Stacks a form's rows, reusing the holders of those still there.
 */
#include <triadframe/view/RowForm.h>

RowForm::RowForm() = default;

void RowForm::resized()
{
    // A holder that place doesn't take back is deleted with this map at the end.
    auto kept = std::exchange (holders, {});
    int y = 0;

    for (auto& row : root->GetCombinationList())
        place (*row, true, y, kept);

    repaint();
}

void RowForm::place (Combination& row, bool isSeen, int& y, std::map<Combination*, std::unique_ptr<CombinationHolderComp>>& kept)
{
    // For a new row the map gives null.
    auto& holder = holders[&row] = std::move (kept[&row]);

    if (holder == nullptr)
    {
        holder = std::make_unique<CombinationHolderComp> (row, nullptr);
        addChildComponent (*holder);
    }

    const int height = isSeen ? row.GetHeight() : 0;
    holder->setVisible (height > 0);

    // Their owners ask the widgets whether they are shown.
    for (auto* widget : holder->getChildren())
        widget->setVisible (height > 0);

    holder->setBounds (0, y, getWidth(), height);
    // setBounds lays out only on a change of size; the widgets may have changed without one.
    holder->resized();
    y += height;

    for (auto& child : row.GetCombinationList())
        place (*child, isSeen && row.showsChildren(), y, kept);
}
