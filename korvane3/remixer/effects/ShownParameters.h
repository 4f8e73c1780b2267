// Which parameters of an effect users see, in which order, and which of them fold away below another.
#pragma once

#include <vector>

class Attribute;
class Effect;

struct ShownParameter
{
    Attribute* attribute;
    std::vector<ShownParameter> members;    // of a group
};

std::vector<ShownParameter> getShownParameters (const Effect&);
