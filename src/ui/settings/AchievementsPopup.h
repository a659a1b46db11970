#pragma once
#include <any>
#include "toolkit/framework/UIPopupBase.h"

class DAchievements;
class DCopy;

namespace UI::Popups {

// Lists the achievements with the player's progress.
class AchievementsPopup : public UIPopupBase {
 public:
  void OpenWith(const std::any&, ClosedCallback closed) override;
  void Declare(engine::Declaration& d) override;

 private:
  void AddRow(const DAchievements& achievement, const DCopy& text);
  engine::Ref<engine::SceneObject> row;  // copied for each achievement
};

}  // namespace UI::Popups
