// A row of an editor or a form: columns of widget descriptions, and the rows below it, which fold away. Rows are shared with the
// views, so that one that an action takes out lives until the click on it is over. Message thread.
#pragma once

#include <triadframe/rows/BasePaintRoutine.h>
#include <triadframe/rows/WidgetProperties.h>

// What a row stands for.
struct BaseLayerEffectInfo
{
    virtual ~BaseLayerEffectInfo() = default;
};

class Combination : public std::enable_shared_from_this<Combination>
{
public:
    using Ptr = std::shared_ptr<Combination>;
    using Widgets = std::vector<std::unique_ptr<WidgetProperties>>;

    Combination() = default;
    virtual ~Combination();

    juce::int64 GetCombinationUniqueId() const              { return uniqueId; }
    static juce::int64 nextUniqueId (bool ofWidget);        // none is used twice, for either

    //---- The rows below it
    Combination& AddCombination (Ptr child)                 { return InsertNewCombination (std::move (child), GetCombinationCount()); }
    Combination& InsertNewCombination (Ptr, int index);     // at the end for an index past it
    void SetCombinationList (std::vector<Ptr>);
    const std::vector<Ptr>& GetCombinationList() const      { return children; }
    int GetCombinationCount() const                         { return (int) children.size(); }
    Combination* GetCombinationAtIndex (int) const;         // null outside the list
    Combination* GetParentCombination() const               { return parent; }
    int GetLevel() const                                    { return parent != nullptr ? parent->GetLevel() + 1 : -1; }
    void visit (const std::function<void (Combination&)>&); // this one, then all below it, folded or not

    int GetTotalHeight() const;                             // of the rows that are seen below it

    //---- Columns, from 0 without gaps. Negative sizes are shares of the row's width.
    struct Column
    {
        Widgets widgets;
        double minimum = -1, maximum = -1, preferred = -1;
        int indent = 0;
        int width = 0;                                      // as it was laid out last
    };

    WidgetProperties& AddWidget (int column, WidgetKind, const juce::String& name = {});
    const Widgets& GetCombinationForColumn (int column) const       { return columnAt (column).widgets; }
    WidgetProperties* GetWidgetPropertyWithId (juce::int64) const;
    int GetNumberOfColumns() const                          { return (int) columns.size(); }
    void SetColumnLayout (int column, double minimum, double maximum, double preferred);
    void SetIndent (int column, int indent)                 { makeColumn (column).indent = indent; }
    int GetIndent (int column) const                        { return columnAt (column).indent; }
    int GetWidthForColumn (int column) const                { return columnAt (column).width; }
    void layOutColumns (int rowWidth);

    //---- State
    bool IsOpen() const                                     { return open; }
    void SetOpenState (bool shouldBe)                       { open = shouldBe; }
    bool IsHidden() const                                   { return hidden; }
    void SetHidden (bool shouldBe)                          { hidden = shouldBe; }      // what lies below it is seen then
    bool showsChildren() const                              { return open || hidden; }
    int GetHeight() const                                   { return hidden ? 0 : height; }
    void SetHeight (int h)                                  { height = h; }
    bool IsCombinationSelected() const                      { return selected; }
    void SetIsCombinationSelected (bool shouldBe)           { selected = shouldBe; }
    int GetTotalNumberOfSelectedCombinations() const;       // among its children

    const juce::String& GetDragDescription() const          { return dragDescription; }
    void SetDragDescription (const juce::String& kind)      { dragDescription = kind; }
    bool is (juce::StringRef kind) const                    { return dragDescription.equalsIgnoreCase (kind); }
    bool IsDragAndDropEnabled() const                       { return draggable; }
    void SetIsDragAndDropEnabled (bool can)                 { draggable = can; }
    bool HasPopupMenuOnRightClick() const                   { return hasMenu; }
    void SetHasPopupMenuOnRightClick (bool has)             { hasMenu = has; }
    bool ShouldDrawBorder() const                           { return hasBorder; }       // without a paint routine
    void SetDrawBorder (bool should)                        { hasBorder = should; }

    BasePaintRoutine* GetPaintRoutine() const               { return painter.get(); }

    template <typename Routine, typename... Arguments>
    Routine& SetPaintRoutine (Arguments&&... arguments)
    {
        painter = std::make_unique<Routine> (*this, std::forward<Arguments> (arguments)...);
        return static_cast<Routine&> (*painter);
    }

    void SetUserData (std::unique_ptr<BaseLayerEffectInfo> data)    { userData = std::move (data); }

    template <typename Info>
    Info* GetUserData() const                               { return dynamic_cast<Info*> (userData.get()); }    // null for another kind

    // Brings the row's widgets and its list of children in line with what it stands for.
    std::function<void()> follow;
    void followAll();                                       // this one, then all below it

private:
    const Column& columnAt (int) const;                     // an empty one where there is none
    Column& makeColumn (int);

    const juce::int64 uniqueId = nextUniqueId (false);
    Combination* parent = nullptr;
    std::vector<Ptr> children;
    std::vector<Column> columns;
    std::unique_ptr<BasePaintRoutine> painter;
    std::unique_ptr<BaseLayerEffectInfo> userData;
    juce::String dragDescription;
    int height = 20;
    bool open = true, hidden = false, selected = false, draggable = false, hasMenu = false, hasBorder = true;

    JUCE_DECLARE_NON_COPYABLE (Combination)
};
