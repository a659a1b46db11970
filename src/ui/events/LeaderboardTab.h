#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/interface/Graphics.h"

class KovraButton;

// One of two tabs, of which one is selected.
class LeaderboardTab : public engine::RectPart {
 public:
  void Setup(const std::string& label, bool selected, engine::Callback<> onPressed);
  void Select(bool selected);
  bool IsSelected() const { return selected; }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void ShowButtonImage(bool show, const std::string& sprite = "");  // "": keeps the current sprite

 private:
  void OnPressed();
  engine::Ref<engine::TextLabel> buttonLabel;
  engine::Ref<engine::Image> buttonImage;
  engine::Ref<KovraButton> button;
  engine::Callback<> onPressed;
  bool selected = false;
  bool ImageAlwaysActive = false;  // can be set by a template: the picture is also visible while the other tab is selected
};
