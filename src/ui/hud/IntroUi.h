#pragma once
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

// Title cards over a shot of a cut-scene. A tap brings the next one, and moves the scene on with it; after the last one the
// shot is over. Its animators go on by themselves for whoever only watches.
class IntroUi : public engine::Component {
 public:
  engine::Ref<engine::Animator> animator_ui, animator_3d;
  engine::Ref<KovraButton> button;
  engine::Ref<KovraEngine::CinematicShot> cinematicShot;
  std::vector<engine::Ref<engine::TextLabel>> cards;  // show what the race is called, what it is about, and what wins it
  void Tap();
  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;
};

// On a shot: puts the cards over it while it is shown.
class IntroUiShot : public engine::Component {
 public:
  void AtEnable() override;
  void AtDisable() override;

 private:
  engine::Ref<engine::SceneObject> cards;
};

}  // namespace UI
