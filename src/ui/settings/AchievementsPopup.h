#pragma once
#include <any>
#include "game/services/DAchievements.h"
#include "toolkit/framework/UIPopupBase.h"

namespace UI::Popups {

// Lists the achievements with the player's progress.
class AchievementsPopup : public UIPopupBase {
 public:
  void OpenWith(const std::any&, ClosedCallback closed) override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> row;  // the template
};

}  // namespace UI::Popups
