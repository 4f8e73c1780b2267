// Conditions and values of the statements that Databasefunc builds. Names of columns come from the program; the value's own
// type, text or number, is the one that it is stored and compared as.
#pragma once

#include <kit/database/SqlStatement.h>

struct Criteria       // the column equals the value
{
    enum Connector { andNext, orNext };

    std::string column;
    SqlValue    value;
    Connector   connector = andNext;    // to the condition behind it in the list
};

struct InsertItem     // the column gets the value
{
    std::string column;
    SqlValue    value;
};

using Conditions  = std::vector<Criteria>;
using InsertItems = std::vector<InsertItem>;
