// Tells the user why the catalog can't be read or written: damaged, in use by another program, on a full or protected drive.
// The main program has one from its start to its end; the helper programs have none and stay silent.
#pragma once

#include <kit/database/SqlDbConnection.h>

class CatalogNotices
{
public:
    CatalogNotices();
    ~CatalogNotices();

private:
    struct State;
    std::shared_ptr<State> state;
};
