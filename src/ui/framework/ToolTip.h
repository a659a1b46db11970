#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

class KovraButton;

// What a button's tooltip says, and when it comes.
struct ToolTipData {
  std::string id, text, textParam;                     // a row of copy; without it the text itself; a value for its place
  engine::Vector2 customOffset{0};                     // units from the button; with a width: placed by hand
  float customWidth = 0;
  bool showOnHeld = true;                              // after a hold instead of a tap
  void Declare(engine::Declaration& d) { FIELD(id); FIELD(text); FIELD(textParam); FIELD(customOffset); FIELD(customWidth); FIELD(showOnHeld); }
};

// The one tooltip box of the game: the button that needs it takes it.
class ToolTip : public engine::Component {
 public:
  int pointingToButtonId = 0;
  void Setup(engine::Ref<KovraButton>, const ToolTipData&) { engine::NotBuilt("ToolTip::Setup"); }
  void Show(float) { engine::NotBuilt("ToolTip::Show"); }              // after a delay, s
  void Hide(bool) { engine::NotBuilt("ToolTip::Hide"); }
  bool IsVisible() const { return object->IsActive(); }
};
