/*
 * Shows one unlocked car as a card, filled from the car's data and then brought in by PlayReveal.
 * LevelUpModule binds all its cards before it reveals the first, so the contents are set before a
 * card moves.
 */
#include "ui/results/LevelUpNewCar.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "ui/garage/CarPIBar.h"

using namespace engine;

namespace UI {

REGISTER(LevelUpNewCar);

void LevelUpNewCar::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Card);
  FIELD(m_Image);
  FIELD(m_ManufacturerImage);
  FIELD(m_CarNameText);
  FIELD(m_ManufacturerText);
  FIELD(m_PanelGroup);
  FIELD(m_PiBar);
}

void LevelUpNewCar::OnBinding(Row<DCar> car) {
  CarThumbs::Show(m_Image, car);
  m_ManufacturerImage->SetSprite(car->GetManufacturerIcon());
  m_ManufacturerText->SetText(car->GetNameOfManufacturer());
  DCar::SetTextFieldToCarDisplayName(m_CarNameText, car);
  m_PiBar->SetValue(car);
}

// The tweens start at an offset and end at the layout position. The card moves for .25 s while its
// picture fades in during the first .125 s. The panel follows at .5 s, slides until .75 s and
// fades in until 2.5 s.
void LevelUpNewCar::PlayReveal() {
  constexpr float duration = .25f;        // s, of the card
  constexpr float panelFadeDuration = 2;  // s
  m_Card->object->SetActive(true);
  constexpr Vector2 cardStart{100, 10};  // units; the card comes from the upper right
  Tween::AnchorMove(m_Card, cardStart, duration)->SetRelative()->From()->SetUnscaled();
  Tween::Fade(m_Image, 0, duration / 2)->From()->SetEase(Ease::Linear)->SetUnscaled();
  Tween::AnchorMoveX(&RectOf(*m_PanelGroup->object), 40, duration)->SetRelative()->From()->SetDelay(2 * duration)->SetUnscaled();
  Tween::Fade(m_PanelGroup, 0, panelFadeDuration)->From()->SetDelay(2 * duration)->SetUnscaled();
}

}  // namespace UI
