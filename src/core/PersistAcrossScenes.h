#pragma once
#include "engine/core/Scene.h"

// Keeps the whole tree of objects to which it belongs when another scene is loaded.
class PersistAcrossScenes : public engine::Component {
 public:
  void AtCreation() override { object->KeepAcrossScenes(); }
};
