#pragma once
#include <vector>
#include "engine/animation/Animator.h"
#include "engine/core/Scene.h"

class KovraButton;
namespace engine {
class TextLabel;
}
namespace KovraEngine {
class CinematicShot;
}

namespace UI {

// Title cards over a shot of a cut-scene. A tap advances cards and scene together; a tap on the last card ends the shot. Without
// taps the animators advance by themselves.
class IntroUi : public engine::Component {
 public:
  // Set by the shot that creates the cards. Either may be null.
  engine::Ref<engine::Animator> animator_3d;              // animates the scene behind the cards; null: taps advance only the cards
  engine::Ref<KovraEngine::CinematicShot> cinematicShot;  // null: a tap on the last card ends only the cards

  void Tap();
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 private:
  engine::Ref<engine::Animator> animator_ui;  // animates the cards
  engine::Ref<KovraButton> button;
  std::vector<engine::Ref<engine::TextLabel>> cards;  // title, description and objective of the race
};

// Component of a shot: creates the cards from their template while the shot is active.
class IntroUiShot : public engine::Component {
 public:
  void AtEnable() override;
  void AtDisable() override;

 private:
  engine::Ref<engine::SceneObject> ui;
};

}  // namespace UI
