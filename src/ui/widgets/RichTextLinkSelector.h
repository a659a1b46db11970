#pragma once
#include <map>
#include "engine/core/Callback.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"

// Runs an action when the player taps a link in the text beside it. A tap counts when it begins on a link and ends on one.
class RichTextLinkSelector : public engine::Component, public engine::PointerDown, public engine::PointerUp {
 public:
  static engine::Ref<RichTextLinkSelector> SetupLinkSelector(engine::Ref<engine::SceneObject> label);  // its own, made if need be
  void SetLinkPressedAction(engine::Callback<> action, int linkIndex) { OnLinkPressed[linkIndex] = std::move(action); }
  void AtPointerDown(engine::PointerEvent& event) override;
  void AtPointerUp(engine::PointerEvent& event) override;
  void AtCreation() override;

 private:
  int LinkAt(const engine::PointerEvent& event) const { return label->LinkIndexAt(event.position); }
  std::map<int, engine::Callback<>> OnLinkPressed;  // by its place in the text
  engine::Ref<engine::TextLabel> label;
  bool linkDepressed = false;
};
