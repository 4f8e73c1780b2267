// Stands for a parameter that needs a control of its own, and takes no room. Such controls derive from it.
#pragma once

#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>

class KvCustomAttributeComponent : public KvAttributeComponent
{
public:
    using KvAttributeComponent::KvAttributeComponent;

    int getComponentHeight() const override    { return 0; }
    void loadDataFromEngine() override         {}
};
