#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/interface/Graphics.h"

class KovraButton;

// One of the two tabs of LeaderboardPopup.
class LeaderboardTab : public engine::RectPart {
 public:
  void Setup(const std::string& label, bool isSelected, engine::Callback<> callback);
  void Select(bool to);
  bool IsSelected() const { return selected; }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void ShowButtonImage(bool show, const std::string& sprite = "");  // "": keeps the current sprite

 private:
  void OnPressed();
  engine::Ref<engine::TextLabel> buttonLabel;
  engine::Ref<engine::Image> buttonImage;  // the background of the selected tab
  engine::Ref<KovraButton> button;
  engine::Callback<> onPressed;
  bool selected = false;
  bool ImageAlwaysActive = false;  // can be set by a template: the background is also visible while the other tab is selected
};
