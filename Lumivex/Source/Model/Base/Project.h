#pragma once

#include <cstdint>

#include "Model/Base/Document.h"
#include "Model/Base/DocumentNodeList.h"
#include "Model/Base/DocumentNodeReferenceProperty.h"
#include "Model/Base/FilterSet.h"
#include "Model/Base/Layer.h"
#include "Model/Base/Object.h"
#include "Model/Base/Scene.h"

namespace Model::Base {

// The document that the user works on: the root of everything in it.
class Project : public Document {
public:
    Project();
    ~Project() override;

    DocumentNodeList<Layer> Layers{this, 0x060014};
    DocumentNodeList<FilterSet> LayerSets{this, 0x060015};
    DocumentNodeList<Scene> Scenes{this, 0x06001A};
    DocumentNodeList<Object> Objects{this, 0x06001B};  // groups hold their members
    DocumentNodeReferenceProperty<Scene> CurrentScene{this, 0x060020};
    DocumentNodeReferenceProperty<Layer> CurrentDrawingLayer{this, 0x060021};

    uint32_t SelectionCounter = 0;  // the stamp of the object selected last
};

}  // namespace Model::Base
