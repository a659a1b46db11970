// Effects that triggers can have.
#include "engine/animation/Animator.h"
#include "engine/storage/Resources.h"
#include "game/race/track/TriggerActions.h"
#include "tests/World.h"

using namespace engine;

TEST(TriggerActions, SetParametersOfAnimators) {
  AnimatorController::Add("test/door", ReadJson(R"({
        "states": {
          "Closed": {"loops": true},
          "Open": {"loops": true},
          "Knocked": {"length": 0.1, "next": "Closed"}
        },
        "transitions": [
          {"from": "Closed", "to": "Open", "when": "open"},
          {"from": "Open", "to": "Closed", "when": "!open"},
          {"from": "Closed", "to": "Knocked", "when": "knock"}
        ]
      })"));
  const Ref<SceneObject> door = SceneObject::Create("door");
  const Ref<Animator> animator = door->Add<Animator>();
  animator->SetController("test/door");
  const Ref<TriggerAnimatorBool> openTrigger = door->Add<TriggerAnimatorBool>();
  openTrigger->m_ParamName = "open";
  world::Frames(2);
  openTrigger->Trigger();
  world::Frames(2);
  EXPECT_EQ(animator->CurrentState(), "Open");
  openTrigger->Reset();
  EXPECT_EQ(animator->CurrentState(), "Closed") << "a reset takes effect immediately";

  const Ref<TriggerAnimatorTrigger> knockTrigger = door->Add<TriggerAnimatorTrigger>();
  knockTrigger->m_ParamName = "knock";
  knockTrigger->Trigger();
  world::Frames(2);
  EXPECT_EQ(animator->CurrentState(), "Knocked");
  world::Play(.3);
  EXPECT_EQ(animator->CurrentState(), "Closed");
}
