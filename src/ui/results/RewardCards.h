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

// A reward that the player gets.
struct RewardItemData {
  Row<DRewardable> Rewardable;
  int Amount = 1;
  bool IsNewCar = false;  // the first of its kind that the player gets
  template <class T> Row<T> GetRewardableAs() const { return dynamic_cast<T*>(Rewardable.Get()); }
};
using RewardItem = engine::Shared<RewardItemData>;

// A card that shows one reward: a car in the colours of its rarity, or an amount of a currency.
class RewardCardView2D : public DataBinderBehaviour<RewardItem>, public engine::PointerClick {
 public:
  engine::Event<engine::Ref<RewardCardView2D>> OnClicked;
  void Bind(RewardItem item) override { DataBinderBehaviour::Bind(std::move(item)); }
  void Bind(Row<DRewardable> rewardable) { Bind(engine::MakeShared<RewardItemData>(RewardItemData{rewardable})); }
  void ShowNamePlate(bool to) { namePlate->SetActive(to); }
  virtual void PlayReveal();  // flashes in the card's colour, and reveals the rarity of a car
  void AtPointerClick(engine::PointerEvent&) override { OnClicked(this); }
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(RewardItem item) override;
  void OnUnbinding(RewardItem item) override;

 private:
  void ShowCar(const DCar& car);
  void ShowCurrency(const DCurrency& currency, int amount);
  void ShowColors(engine::Color color, float strength);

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

// A reward card that lies face down until it is flipped.
class RewardCardView3D : public RewardCardView2D {
 public:
  ENUM_IN_CLASS(ViewState, Back, Front)
  ViewState State() const { return state; }
  void ShowBack() { Flip(ViewState::Back, Transition::Instant); }
  void FlipToFront() {
    if (HasBoundData() && state == ViewState::Back) Flip(ViewState::Front, Transition::Animated);
  }
  void PlayReveal() override {
    if (state == ViewState::Front) RewardCardView2D::PlayReveal();
    else FlipToFront();
  }
  engine::Event<> RevealStarted;  // raised during the flip, when the front becomes visible
  engine::Event<> FlippedToFrontComplete;
  engine::Event<> FlippedToBackComplete;

  void AtPointerClick(engine::PointerEvent& event) override {
    if (!flipSequence) RewardCardView2D::AtPointerClick(event);
  }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void ShowFront() {
    if (HasBoundData()) Flip(ViewState::Front, Transition::Instant);
  }
  void FlipToBack() {
    if (state == ViewState::Front) Flip(ViewState::Back, Transition::Animated);
  }

 private:
  void Flip(ViewState to, Transition transition);
  void ShowSide() { back->SetActive(state == ViewState::Back); }
  void OnHalfFlipped();
  void OnFlipCompleted() {
    if (state == ViewState::Front) FlippedToFrontComplete();
    else FlippedToBackComplete();
  }
  engine::Ref<engine::SceneObject> back;
  engine::Ref<engine::RectTransform> pivot;  // the part that rotates
  engine::Ref<engine::Sequence> flipSequence;
  ViewState state = ViewState::Back;
};

}  // namespace UI
