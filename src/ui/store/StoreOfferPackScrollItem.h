#pragma once
#include <string>
#include "ui/store/HeroOfferContents.h"
#include "ui/store/StoreScrollItem.h"

class DynamicHeadline;
class TranslationElement;

namespace UI::Store {

// The card of a special offer: shows how long the offer runs, and flashes if the player hasn't seen it yet. Each kind of offer has
// a subclass with its own layout. The data is a Shared<StoreOfferData>.
class StoreOfferPackScrollItem : public StoreScrollItem {
 public:
  using Offer = engine::Shared<StoreOfferData>;
  Offer OfferData() const { return Data<Offer>(); }
  void Animate();  // flashes
  // Whether the player has bought the offer. The card stores this itself, since its record of the offer may be outdated.
  bool IsPurchased() const { return isPurchased; }
  void SetPurchased() { isPurchased = true; }
  void OnCountdownTimerExpired();  // removes the offer from the store
  void Declare(engine::Declaration& d) override;

 protected:
  using Picture = engine::Ref<engine::RawImage>;
  void InitData() override;
  void UnloadData() override;
  const DOfferPack& Pack() const { return *OfferData()->OfferPack; }
  void LoadBackground(const std::string& name);
  // Replaces the current picture. image: null if the template has none
  static void ShowPicture(Picture image, engine::Ref<engine::Texture> texture);

  Label caseLabel;  // only in the templates of offers with cases

 private:
  static void ShowReward(Label label, float amount);  // hides the label's row if there is no such reward

  Picture background;
  Label timerLabel;

  // Optional parts of the template
  engine::Ref<TranslationElement> valueElement;  // how many times its price the offer is worth
  Label goldLabel;
  Label cashLabel;

  // The layers of the flash, see AttentionGlow; optional
  engine::Ref<engine::Image> glow;
  engine::Ref<engine::Image> outerGlow;
  engine::Ref<engine::Image> highlight;
  engine::Ref<engine::Image> highlightOver;
  engine::Ref<engine::SceneObject> particles;

  CountdownTimersManager::Timer timer;
  bool isPurchased = false;
};

// An offer for beginners
class StoreOfferPackCommonScrollItem : public StoreOfferPackScrollItem {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;

 private:
  Picture caseImage;
  engine::Ref<DynamicHeadline> valueHeadline;
};

// An offer of cases for players who have reached a league
class StoreOfferPackVersusScrollItem : public StoreOfferPackScrollItem {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void ShowCases(const std::string& imageName);  // shows the cases' description and this picture

 private:
  Picture caseImage;
};

// An offer of several cases, which are cheaper together
class StoreOfferPackBundleScrollItem : public StoreOfferPackVersusScrollItem {
 protected:
  void InitData() override;
};

// An offer of a hero car
class StoreOfferPackHeroScrollItem : public StoreOfferPackScrollItem {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;

 private:
  HeroOfferContents hero;
};

// A chain of offers from a character of the story, each larger than the previous one
class StoreOfferPackChainScrollItem : public StoreOfferPackScrollItem {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;

 private:
  Picture car;
  Picture character;
  Picture cases;
  Label subtitleLabel;
};

// Each chain has its own template, which refers to one of these classes by its name. Vorlan and Dresk are the characters who make
// the offers.
class StoreOfferPackChainVorlanScrollItem : public StoreOfferPackChainScrollItem {};
class StoreOfferPackChainDreskScrollItem : public StoreOfferPackChainScrollItem {};
class StoreOfferPackChainGoldScrollItem : public StoreOfferPackChainScrollItem {
 protected:
  void InitData() override;
};

}  // namespace UI::Store
