#pragma once
#include <utility>
#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/Pointer.h"
#include "game/data/store/DRewardable.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class DCar;
class DCurrency;

namespace UI {

// What a card shows: a reward and its amount. RewardData, in contrast, has all rewards of a case.
struct RewardItemData {
  Row<DRewardable> Rewardable;  // row of the data sheets: a car, a currency or a part
  int Amount = 1;
  bool IsNewCar = false;  // the player didn't own this car before
  template <class T> Row<T> GetRewardableAs() const { return dynamic_cast<T*>(Rewardable.Get()); }
};
using RewardItem = engine::Shared<RewardItemData>;

// A card that shows one reward: a car in the colours of its rarity, or an amount of a currency. Unlike RewardCardView3D, it has no
// back.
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
  void ShowCar(Row<DCar> car);
  void ShowCurrency(const DCurrency& currency, int amount);
  void ShowColors(engine::Color color, float strength);  // strength: 0 to 1; how much of the colour the background has

  engine::Ref<engine::Image> glow;
  engine::Ref<engine::Image> background;
  engine::Ref<engine::Image> border;
  engine::Ref<engine::Image> currencyImage;
  engine::Ref<engine::Image> rarityBadge;
  engine::Ref<engine::Image> manufacturerIcon;
  engine::Ref<engine::Image> carTypeIcon;
  engine::Ref<engine::RectTransform> rarityPlate;
  engine::Ref<engine::TextLabel> rarityText;
  engine::Ref<engine::RawImage> carImage;
  engine::Ref<engine::TextLabel> carTypeText;
  engine::Ref<engine::TextLabel> nameText;
  engine::Ref<engine::TextLabel> quantityText;
  engine::Ref<engine::SceneObject> namePlate;
};

// A reward card with a back. It lies face down until it is flipped.
class RewardCardView3D : public RewardCardView2D {
 public:
  ENUM_IN_CLASS(ViewState, Back, Front)
  ViewState State() const { return state; }
  void ShowBack() { Flip(ViewState::Back, Transition::Instant); }
  void FlipToFront();             // needs a bound reward
  void PlayReveal() override;     // first flips a card that lies face down
  engine::Event<> RevealStarted;  // raised during the flip, when the front becomes visible
  engine::Event<> FlippedToFrontComplete;

  void AtPointerClick(engine::PointerEvent& event) override;
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  void ShowFront();
  void FlipToBack();
  engine::Event<> FlippedToBackComplete;

 private:
  void Flip(ViewState to, Transition transition);
  void ShowSide() { back->SetActive(state == ViewState::Back); }
  void OnHalfFlipped();
  void OnFlipCompleted();

  engine::Ref<engine::SceneObject> back;
  engine::Ref<engine::RectTransform> pivot;  // the part that rotates
  engine::Ref<engine::Sequence> flipSequence;
  ViewState state = ViewState::Back;
};

}  // namespace UI
