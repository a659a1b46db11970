#pragma once
#include <functional>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

// The cards of an upgrade: they fan out like a hand of cards, then fly into the car. The first card leaves last.
class LevelUpCardFoldout : public engine::RectPart {
 public:
  using Target = std::function<engine::Vector2()>;  // returns the position to which the cards fly, on the screen in pixels
  void Bind(Row<DCar> carData, Target targetPositionProvider);  // the target is queried in every frame
  void Play();
  engine::Routine WaitUntilComplete();
  void CardExit(int cardIndex);       // called by the animation: the card leaves the fan, and flies to the car
  engine::Event<> CardExitCompleted;  // a card has reached the car

  void AfterFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct Flight {
    engine::Ref<engine::RectTransform> card;
    engine::Vector2 startPosition{0};
    double startTime = 0;  // s of real time
    bool isLast = false;
    float Progress() const;  // from 0 to 1
  };
  static constexpr float Duration = .2f;  // s, of a flight
  static constexpr float EndScale = .3f;  // scale of a card at the end of its flight
  std::vector<engine::Ref<engine::RawImage>> m_Cards;
  std::vector<Flight> flights;
  Target target;
  Row<DCar> mThumbCarData;  // the car on the cards
  bool mComplete = true;
};
