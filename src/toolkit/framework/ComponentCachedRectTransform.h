#pragma once
#include "engine/interface/RectTransform.h"

// Base of list items, panels and buttons whose owners move or resize them.
class ComponentCachedRectTransform : public engine::RectPart {
 public:
  engine::Ref<engine::RectTransform> RectTransform() const { return &rect; }
};
