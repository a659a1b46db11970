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
  const Ref<Texture> card = RewardCardTextures::Load(carData);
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
  for (const Ref<RawImage>& image : m_Cards) image->object->SetActive(true);
  object->Get<Animator>()->Play("Foldout");
}
void LevelUpCardFoldout::AtDisable() {
  for (const Flight& flight : flights)
    if (flight.card) flight.card->object->Destroy();
  flights.clear();
  mComplete = true;
}
Routine LevelUpCardFoldout::WaitUntilComplete() {
  while (!mComplete) co_await NextFrame();
}

void LevelUpCardFoldout::CardExit(int cardIndex) {
  if (cardIndex < 0 || size_t(cardIndex) >= m_Cards.size()) return;
  const Ref<RawImage> card = m_Cards[size_t(cardIndex)];
  const Ref<RawImage> copy = card->object->Copy(object)->Get<RawImage>();
  copy->SetTexture(card->GetTexture());
  card->object->SetActive(false);
  flights.push_back({&copy->rect, Vector2(copy->rect.Position()), Clock::realTime, cardIndex == 0});
}

void LevelUpCardFoldout::AfterFrame() {
  size_t i = 0;
  while (i < flights.size()) {
    const Flight flight = flights[i];
    const float progress = Clamp01(float(Clock::realTime - flight.startTime) / Duration),
                eased = Evaluate(Ease::InOutQuad, progress);
    flight.card->SetPosition(Vector3(Lerp(flight.startPosition, target(), eased), 0));
    flight.card->SetLocalScale(Lerp(1.f, EndScale, eased));
    if (progress < 1) {
      ++i;
      continue;
    }
    flight.card->object->Destroy();
    flights.erase(flights.begin() + long(i));
    CardExitCompleted();
    mComplete |= flight.isLast;
  }
}
