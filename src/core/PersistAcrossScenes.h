#pragma once
#include "engine/core/Scene.h"

// Keeps its object when another scene is loaded.
class PersistAcrossScenes : public engine::Component {
 public:
  void AtCreation() override { object->KeepAcrossScenes(); }
};
