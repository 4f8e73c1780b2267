// A fresh catalog with all product lines.
#pragma once

#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/tests/TestCatalog.h>

// Setting up and tearing down both drop the factory, so facades made in one test do not reach the
// next.
struct TestLines : TestCatalog
{
    TestLines()
    {
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines (ProductLine::all());
    }

    ~TestLines() override
    {
        // Items are released while the factory and its lines are still there.
        model().releaseItems();
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines ({});
    }

    static KvDataModel& model()                          { return *KvDataModel::getInstance(); }
    // The result is dereferenced unchecked, so the line must be one the factory knows.
    static KvFacade& facadeOf (ProductTypes line)        { return *KvFacadeFactory::getInstance()->getFacadeByType (line); }

    static void chooseVolume (const juce::String& volume)
    {
        model().choose ({ .volume = volume, .version = "1" });
    }
};
