#pragma once
#include "engine/interface/RectTransform.h"

// Base of list items, panels and buttons whose owners move or resize them: gives other classes access to the rectangle. Nothing is
// cached, despite the name.
class ComponentCachedRectTransform : public engine::RectPart {
 public:
  engine::Ref<engine::RectTransform> RectTransform() const { return &rect; }
};
