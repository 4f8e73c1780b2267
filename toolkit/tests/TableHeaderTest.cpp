/*
 * Double-clicks at set places of a header with two columns and compares which column the listeners
 * are asked to fit. The edges lie at 100 and 180, or at 80 when the first column is hidden, and a
 * column is hit from four pixels before its edge to three behind it. Both listeners write into one
 * list, so their order counts too.
 */
#include <testkit/TestKit.h>
#include <toolkit/TableHeader.h>

struct RecordingListener : TableHeaderListener
{
    RecordingListener (juce::String n, juce::StringArray& c) : name (std::move (n)), calls (c) {}
    void tableColumnsChanged (juce::TableHeaderComponent*) override {}
    void tableColumnsResized (juce::TableHeaderComponent*) override {}
    void tableSortOrderChanged (juce::TableHeaderComponent*) override {}
    void ResizeToFit (juce::TableHeaderComponent*, int columnId) override    { calls.add (name + juce::String (columnId)); }

    juce::String name;
    juce::StringArray& calls;
};

TEST (TableHeader, doubleClickAtAnEdgeAsksToFitThatColumn)
{
    // At 184 the call comes with the id 0, which neither column has.
    struct { int x; bool firstHidden; const char* calls; } cases[] =
    {
        { 95, false, "" },      { 96, false, "b1 a1" },  { 103, false, "b1 a1" }, { 104, false, "" },
        { 183, false, "b2 a2" }, { 184, false, "b0 a0" }, { 185, false, "" },      { 78, true, "b2 a2" }
    };

    for (auto& c : cases)
    {
        TableHeader header;
        header.addColumn ("one", 1, 100);
        header.addColumn ("two", 2, 80);
        header.setColumnVisible (1, ! c.firstHidden);

        juce::StringArray calls;
        RecordingListener a ("a", calls), b ("b", calls);
        header.addListener (&a);
        header.addListener (&b);
        // Adding a listener again must not call it twice. The one added last is called first.
        header.addListener (&a);
        header.mouseDoubleClick (test::mouseAt (header, (float) c.x, 5));
        EXPECT_EQ (calls.joinIntoString (" "), c.calls) << "at " << c.x;
    }
}
