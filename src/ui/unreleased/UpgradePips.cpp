/*
 * Switches one pip between the sprites of its states, of which only the delivered one also fades
 * in a loop.
 */
#include "ui/unreleased/UpgradePips.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(UpgradePips);

void UpgradePips::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(pip);
  FIELD(activePip);
  FIELD(inactivePip);
  FIELD(upgradingPip);
  FIELD(upgradeAvailablePip);
}

void UpgradePips::Show(const std::string& sprite) {
  // Otherwise the old flash would go on changing the alpha of the new state.
  Kill(pipFlash);
  pip->SetColor(Color());  // opaque again after a flash
  pip->SetSprite(sprite);
}

void UpgradePips::SetUpgradeDelivered() {
  Show(upgradeAvailablePip);
  pipFlash = Tween::Fade(pip, 0, .5f)->SetLoops(-1);
}
