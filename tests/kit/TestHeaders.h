// The precompiled header of the tests.
#pragma once
#include <toolkit/toolkit.h>
#include <gtest/gtest.h>
