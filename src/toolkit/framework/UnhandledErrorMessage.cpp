/*
 * Moves an error banner into view, keeps it there for a while and moves it out again. SetError
 * fills the text and calls SlideIn; from there, the end of each step starts the next one, through
 * StayForAWhile and SlideOut to Hide. The tweens and the delay all belong to the object's
 * RectTransform, so one KillAll cancels whichever stage is running.
 */
#include "toolkit/framework/UnhandledErrorMessage.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/DCopy.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;

REGISTER(UnhandledErrorMessage);

static constexpr float hiddenY = -150;       // units; below the screen
static constexpr float slideDuration = .5f;  // s
static constexpr float bannerDuration = 10;  // s

void UnhandledErrorMessage::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(errorText);
  CALL(OnPressed);
}

void UnhandledErrorMessage::SlideIn() {
  object->SetActive(true);
  object->SetAsLastSibling();
  RectTransform& rect = RectOf(*object);
  rect.SetAnchoredPosition({rect.AnchoredPosition().x, hiddenY});
  Tween::KillAll(&rect);
  Tween::AnchorMoveY(&rect, 0, slideDuration)->SetUnscaled()->OnComplete(To<&UnhandledErrorMessage::StayForAWhile>(this));
}
void UnhandledErrorMessage::StayForAWhile() {
  // SetTarget lets KillAll cancel this delay too: a second error after 8 s gets its own 10 s, not
  // the remaining 2.
  Tween::Delay(bannerDuration, To<&UnhandledErrorMessage::SlideOut>(this))->SetUnscaled()->SetTarget(&RectOf(*object));
}
void UnhandledErrorMessage::SlideOut() {
  if (!object->IsActive()) return;
  Tween::KillAll(&RectOf(*object));
  Tween::AnchorMoveY(&RectOf(*object), hiddenY, slideDuration)->SetUnscaled()->OnComplete(To<&UnhandledErrorMessage::Hide>(this));
}

void UnhandledErrorMessage::SetError(int error, const std::string& message, Row<DCopy> text) {
  errorText->SetTranslationID(text->id, /*refresh=*/false);  // SetParams refreshes the text
  errorText->SetParams(/*startIndex=*/0, {std::to_string(error), message});
  SlideIn();
}
