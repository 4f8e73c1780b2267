// Settings whose layers draw the letters of a text. They keep the rows and the history of their layer editor, so that both are as
// they were when the item is edited again.
#pragma once

#include <toolkit/toolkit.h>

struct AlternateSets;
class CgTextEditor;
class Composition;
class Controller;
class Effect;
class K4CompositionModel;
class QFontFace;
class Source;
class SourceInfoGroup;
struct PatternGroup;
struct UndoRedoInfo;

class EditedText
{
public:
    virtual ~EditedText();

    virtual Composition& getLayersOfLetters() = 0;
    virtual CgTextEditor& getTextEditor() = 0;                  // its effects are those of the composite layer
    std::vector<Effect*> getAllEffects();                       // of all layers, and then of the composite layer
    virtual std::vector<Source*> GetAllSources() const = 0;     // that layers can show
    virtual std::shared_ptr<const QFontFace> getFace() const = 0;       // null: it has no letters
    virtual SourceInfoGroup& getBlends() = 0;                   // of textures, that fills draw
    virtual const PatternGroup& getPatternsOfFont() const = 0;
    virtual AlternateSets& getAlternates() = 0;                 // among the layers
    virtual bool isCustomFont() const = 0;                      // its layers are outlines of an installed font

    K4CompositionModel& GetMvcModel();                          // both are made when they are first asked for
    Controller& GetController();

    void discardModel();        // before layers or effects are replaced other than by the editor; a host that shows it makes a new one

    // The letters have other shapes, in the same layers. Without a way back what could be undone before is forgotten.
    void fontChanged (UndoRedoInfo wayBack);
    void letterShapesChanged();

protected:
    EditedText();

private:
    std::unique_ptr<Controller> controller;
    std::unique_ptr<K4CompositionModel> model;
};
