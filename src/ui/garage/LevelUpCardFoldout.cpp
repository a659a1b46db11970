/*
 * Shows the cards of an upgrade as a fan and lets them fly to a target. Play starts an animation
 * that calls CardExit for the cards; each call hides a card and adds a copy of it to the flights,
 * which AfterFrame moves and, on arrival, removes. Bind has to come before Play, since the flights
 * query the target in every frame. The arrival of card 0 sets mComplete, on which
 * WaitUntilComplete waits.
 */
#include "ui/garage/LevelUpCardFoldout.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Ease.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "ui/results/RewardCardTextures.h"

using namespace engine;
using UI::RewardCardTextures;

REGISTER(LevelUpCardFoldout);

void LevelUpCardFoldout::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(m_Cards);
  CALL(CardExit);
}

void LevelUpCardFoldout::Bind(Row<DCar> carData, Target targetPositionProvider) {
  target = std::move(targetPositionProvider);
  const Ref<Texture> card = RewardCardTextures::Load(carData);  // before Unload: if the car is the same, its card stays loaded
  // Each Load is paired with one Unload: here for the previous car, in AtDestruction for the last
  // one.
  if (mThumbCarData) RewardCardTextures::Unload(mThumbCarData);
  mThumbCarData = carData;
  for (const Ref<RawImage>& image : m_Cards) image->SetTexture(card);
}

void LevelUpCardFoldout::AtDestruction() {
  if (mThumbCarData) RewardCardTextures::Unload(mThumbCarData);
}

void LevelUpCardFoldout::Play() {
  mComplete = false;
  object->SetActive(true);
  // CardExit has hidden these cards if the fan was played before.
  for (const Ref<RawImage>& image : m_Cards) image->object->SetActive(true);
  object->Get<Animator>()->Play("Foldout");
}

// Cards still in flight are dropped without CardExitCompleted. mComplete is set all the same, or a
// routine in WaitUntilComplete would wait for a card that can't arrive.
void LevelUpCardFoldout::AtDisable() {
  for (const Flight& flight : flights)
    if (flight.card) flight.card->object->Destroy();
  flights.clear();
  mComplete = true;
}

Routine LevelUpCardFoldout::WaitUntilComplete() {
  while (!mComplete) co_await NextFrame();
}

// ---- flights

void LevelUpCardFoldout::CardExit(int cardIndex) {
  if (cardIndex < 0 || size_t(cardIndex) >= m_Cards.size()) return;
  const Ref<RawImage> card = m_Cards[size_t(cardIndex)];
  const Ref<RawImage> copy = card->object->Copy(object)->Get<RawImage>();
  copy->SetTexture(card->GetTexture());
  card->object->SetActive(false);
  flights.push_back({.card = &copy->rect,
      .startPosition = Vector2(copy->rect.Position()),
      .startTime = Clock::realTime,
      .isLast = cardIndex == 0});
}

// With a duration of .2 s, a card is at .25 after .05 s, and stays at 1 from .2 s on.
float LevelUpCardFoldout::Flight::Progress() const { return Clamp01(float(Clock::realTime - startTime) / Duration); }

void LevelUpCardFoldout::AfterFrame() {
  MoveCards();
  EndFlights();
}

void LevelUpCardFoldout::MoveCards() {
  constexpr float endScale = .3f;
  for (const Flight& flight : flights) {
    // The easing shapes position and scale alike: a quarter of the time gives a progress of .125,
    // and so a scale of 1 - .7 * .125 = .9125.
    const float progress = Evaluate(Ease::InOutQuad, flight.Progress());
    flight.card->SetPosition(Vector3(Lerp(flight.startPosition, target(), progress), 0));
    flight.card->SetLocalScale(Lerp(1.f, endScale, progress));
  }
}

// Removes the cards that have arrived. They arrive in the order in which they have left.
void LevelUpCardFoldout::EndFlights() {
  while (!flights.empty() && flights.front().Progress() >= 1) {
    // Copied and erased before the event is sent, because a handler that disables this object
    // empties the list through AtDisable.
    const Flight flight = flights.front();
    flights.erase(flights.begin());
    flight.card->object->Destroy();
    CardExitCompleted();
    if (flight.isLast) mComplete = true;
  }
}
