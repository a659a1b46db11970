#pragma once
#include <string>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"

// Not used by the game yet. One mark ("pip") in a row that stands for the levels of an upgrade.
class UpgradePips : public engine::Component {
 public:
  // ---- states
  void SetActive() { Show(activePip); }  // the level is reached
  void SetInactive() { Show(inactivePip); }
  void SetUpgrading() { Show(upgradingPip); }
  void SetUpgradeAvailable() { Show(upgradeAvailablePip); }  // the player can buy the level
  void SetUpgradeDelivered();  // the level was bought, and can be fitted; flashes until another state is set

  void AtDisable() override { engine::Kill(pipFlash); }
  void Declare(engine::Declaration& d) override;

 private:
  void Show(const std::string& sprite);
  engine::Ref<engine::Image> pip;
  // ---- sprites
  std::string activePip = "shape/disc";
  std::string inactivePip = "shape/ring4";
  std::string upgradingPip = "icon/clock";
  std::string upgradeAvailablePip = "icon/upgrade";
  engine::Ref<engine::Tween> pipFlash;
};
