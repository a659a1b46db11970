#pragma once
#include <functional>
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"
#include "game/data/cars/DCar.h"

// The cards of an upgrade: they fan out like a hand of cards, then fly into the car one after another, the topmost first.
class LevelUpCardFoldout : public engine::RectPart {
 public:
  using Target = std::function<engine::Vector2()>;  // returns the position to which the cards fly, on the screen in pixels
  void Bind(Row<DCar> carData, Target targetPositionProvider);  // the target is queried in every frame
  void Play();
  engine::Routine WaitUntilComplete();
  engine::Event<> CardExitCompleted;  // a card has reached the car

  void AfterFrame() override;
  void AtDisable() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  // A card on its way from the fan to the car. It is a copy; the original stays in the fan, hidden.
  struct Flight {
    static constexpr float Duration = .2f;  // s
    engine::Ref<engine::RectTransform> card;
    engine::Vector2 startPosition{0};
    double startTime = 0;  // s of real time
    bool isLast = false;
    float Progress() const;  // from 0 to 1
  };
  void CardExit(int cardIndex);  // starts the flight of a card; called by the animation
  void MoveCards();
  void EndFlights();

  std::vector<engine::Ref<engine::RawImage>> m_Cards;  // the fan, from the lowest card to the topmost; set by the template
  std::vector<Flight> flights;                         // in the order of their start
  Target target;
  Row<DCar> mThumbCarData;  // the car on the cards
  bool mComplete = true;    // the last card has reached the car
};
