#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/interface/Graphics.h"

class KovraButton;

// One of the two tabs of LeaderboardPopup, which selects them.
class LeaderboardTab : public engine::RectPart {
 public:
  void Setup(const std::string& label, engine::Callback<> onPressed);  // onPressed: not called while the tab is selected
  void Select(bool to);
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool IsSelected() const { return isSelected; }
  void ShowButtonImage(bool show, const std::string& sprite = "");  // "": keeps the current sprite

 private:
  void OnPressed();

  engine::Ref<engine::TextLabel> buttonLabel;
  engine::Ref<engine::Image> buttonImage;  // the background of the selected tab
  engine::Ref<KovraButton> button;
  bool ImageAlwaysActive = false;  // can be set by a template: the background is also visible while the other tab is selected
  engine::Callback<> onPressed;
  bool isSelected = false;
};
