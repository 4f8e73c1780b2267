#include <toolkit/TableHeader.h>

// JUCE keeps the listeners private, and a list of our own would miss everybody who registers through the base class.
// The language exempts an explicit instantiation from access checks.
template <auto member> struct Expose { friend auto& listenersOf (juce::TableHeaderComponent& header) { return header.*member; } };
template struct Expose<&juce::TableHeaderComponent::listeners>;
auto& listenersOf (juce::TableHeaderComponent&);

void TableHeader::mouseDoubleClick (const juce::MouseEvent& e)
{
    constexpr int reach = 4;
    const int id = getColumnIdAtX (e.x - reach);
    const int index = getIndexOfColumnId (id, true);
    const int rightEdge = index < 0 ? getTotalWidth() : getColumnPosition (index).getRight();

    if (std::abs (e.x - rightEdge) > reach)
        return;

    auto& listeners = listenersOf (*this);

    for (int i = listeners.size(); --i >= 0;)
    {
        if (auto* fitting = dynamic_cast<TableHeaderListener*> (listeners.getUnchecked (i)))
            fitting->ResizeToFit (this, id);

        i = juce::jmin (i, listeners.size() - 1);    // a listener may have removed itself
    }
}
