#pragma once
#include <utility>
#include "engine/animation/Sequence.h"
#include "engine/core/Event.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"
#include "game/data/store/DRewardable.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class DCar;
class DCurrency;

namespace UI {

// What a card shows: a reward and its amount. RewardData, in contrast, has all rewards of a case.
struct RewardItemData {
  Row<DRewardable> Rewardable;  // a car or a currency; cards can't show other rewards
  int Amount = 1;
  bool IsNewCar = false;  // the player didn't own this car before
  template <class T> Row<T> GetRewardableAs() const { return dynamic_cast<T*>(Rewardable.Get()); }
};
using RewardItem = engine::Shared<RewardItemData>;

// A flat card that shows one reward: a car in the colours of its rarity, or an amount of a currency.
class RewardCardView2D : public DataBinderBehaviour<RewardItem>, public engine::PointerClick {
 public:
  engine::Event<engine::Ref<RewardCardView2D>> OnClicked;
  void Bind(RewardItem item) override { DataBinderBehaviour::Bind(std::move(item)); }
  void Bind(Row<DRewardable> rewardable);  // shows a single piece of this reward
  void ShowNamePlate(bool isVisible) { namePlate->SetActive(isVisible); }
  virtual void PlayReveal();  // flashes in the card's colour, and unfolds the plate with the rarity
  void AtPointerClick(engine::PointerEvent&) override { OnClicked(this); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(RewardItem item) override;
  void OnUnbinding(RewardItem item) override;

 private:
  void ShowCar(Row<DCar> car, int count);
  void ShowCurrency(const DCurrency& currency, int amount);
  void ShowColors(engine::Color color, float tint);  // tint: how much of the colour the background has, 0 to 1

  // ---- parts of all cards
  engine::Ref<engine::Image> glow;
  engine::Ref<engine::Image> background;
  engine::Ref<engine::Image> border;
  engine::Ref<engine::SceneObject> namePlate;
  engine::Ref<engine::TextLabel> nameText;  // the name of a car, or the amount of a currency
  engine::Ref<engine::RectTransform> rarityPlate;
  engine::Ref<engine::TextLabel> rarityText;  // the rarity of a car, or the name of a currency

  // ---- only for cars
  engine::Ref<engine::RawImage> carImage;
  engine::Ref<engine::Image> carTypeIcon;
  engine::Ref<engine::TextLabel> carTypeText;
  engine::Ref<engine::Image> rarityBadge;
  engine::Ref<engine::Image> manufacturerIcon;
  engine::Ref<engine::TextLabel> quantityText;  // "x3"; empty for a single car

  // ---- only for currencies
  engine::Ref<engine::Image> currencyImage;
};

// A reward card with a back. It lies face down until it is flipped.
class RewardCardView3D : public RewardCardView2D {
 public:
  ENUM_IN_CLASS(ViewState, Back, Front)
  ViewState State() const { return state; }
  void ShowBack() { Show(ViewState::Back); }  // at once, without an animation
  void FlipToFront();                         // needs a bound reward
  void PlayReveal() override;                 // first flips a card that lies face down
  engine::Event<> RevealStarted;              // raised during the flip, when the front becomes visible
  engine::Event<> FlippedToFrontComplete;

  void AtPointerClick(engine::PointerEvent& event) override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  void ShowFront();  // at once, without an animation
  void FlipToBack();
  engine::Event<> FlippedToBackComplete;

 private:
  void Show(ViewState side);
  void Flip(ViewState to);
  void StopFlip();
  void OnHalfFlipped();
  void OnFlipCompleted();

  engine::Ref<engine::SceneObject> back;
  engine::Ref<engine::RectTransform> pivot;  // the part that rotates
  engine::Ref<engine::Sequence> flipSequence;
  ViewState state = ViewState::Back;  // during a flip, the side that will be visible
};

}  // namespace UI
