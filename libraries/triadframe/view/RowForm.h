// Rows as a plain form: all that aren't folded away stand one below the other, laid out at once. It neither scrolls nor selects, and
// sends nothing: its widgets are borrowed, and report to their owners.
#pragma once

#include <triadframe/view/CombinationHolderComp.h>

class RowForm : public juce::Component
{
public:
    RowForm();

    Combination& getRows()              { return *root; }       // who changes them calls resized()
    int getNeededHeight() const         { return root->GetTotalHeight(); }

    void resized() override;

private:
    void place (Combination&, bool isSeen, int& y, std::map<Combination*, std::unique_ptr<CombinationHolderComp>>& kept);

    const Combination::Ptr root = std::make_shared<Combination>();
    std::map<Combination*, std::unique_ptr<CombinationHolderComp>> holders;
};
