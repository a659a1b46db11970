/*
 * Keeps one flag for each group of arrows, set by Show and cleared by FadeOut, from which AtEnable
 * restores both the animator's parameters and the visible objects.
 */
#include "ui/hud/TutorialHUDAnimationEvents.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

namespace UI {

REGISTER(TutorialHUDAnimationEvents);

void TutorialHUDAnimationEvents::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(boostArrrows);
  FIELD(brakeArrrows);
  CALL(ShowBoostArrows);
  CALL(ShowBrakeArrows);
  CALL(FadeOutBoostAnim);
  CALL(FadeOutBrakeArrows);
}

void TutorialHUDAnimationEvents::AtEnable() {
  if (const Ref<Animator> animator = object->Get<Animator>()) {
    animator->SetBool("boost", mBoostActive);
    animator->SetBool("brake", mBrakeActive);
  }
  Init();
}

void TutorialHUDAnimationEvents::Init() {
  boostArrrows->object->SetActive(mBoostActive);
  brakeArrrows->object->SetActive(mBrakeActive);
}

void TutorialHUDAnimationEvents::Show(bool& isActive, Ref<CanvasGroup> arrows) {
  isActive = true;
  // A fade still under way would deactivate the arrows when it completes.
  Tween::KillAll(arrows);
  arrows->SetAlpha(1);
  arrows->object->SetActive(true);
}

void TutorialHUDAnimationEvents::FadeOut(bool& isActive, Ref<CanvasGroup> arrows) {
  // A repeated call leaves the running fade alone. The flag is cleared at once, so enabling the
  // object again during the fade doesn't bring the arrows back.
  if (!isActive) return;
  isActive = false;
  Tween::KillAll(arrows);
  Tween::Fade(arrows, 0, .25f)->SetUnscaled()->OnComplete(Callback<>(arrows.Get(), [arrows] { arrows->object->SetActive(false); }));
}

}  // namespace UI
