#pragma once
#include <vector>
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"

namespace UI {

// Dirt on the lens after a hard landing or an explosion: some blots at random positions for a second or two. They disappear in game
// time, so they stay during a pause.
class HUDLensDirt : public engine::RectPart {
 public:
  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnEngineHUDTrigger(const EngineHUDEvent& event);
  void ShowDirt(float force);  // 0 to 1
  void HideDirt(float delay);  // s of game time
  engine::Routine HideDirtInternal(float delay);
  void StopHide();
  engine::Vector2 GetRandomPosition() const;
  bool mActive = false;                                   // true while blots are visible; further hits are then ignored
  std::vector<engine::Ref<engine::Image>> mActiveImages;  // the visible blots
  std::vector<engine::Ref<engine::Image>> m_DirtImages;   // all blots
  engine::Ref<engine::RunningRoutine> mHideCoroutine;
};

}  // namespace UI
