// A cell of the lines with loops: its marks are what the user can switch.
#pragma once

#include <korvane3/products/kit/LineCell.h>

class LoopCell : public LineCell
{
public:
    using LineCell::LineCell;

protected:
    std::vector<Mark> getMarks() const override
    {
        std::vector<Mark> marks;

        for (const auto* column : { "Noisewell", "Matte", "Speed" })
            addSwitches (marks, column);

        return marks;
    }
};
