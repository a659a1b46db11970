#pragma once
#include "core/MonoSingleton.h"
#include "engine/interface/Graphics.h"
#include "game/data/Enums.h"
#include "game/profile/server/DServerCall.h"
#include "ui/results/CurrencyShowerController.h"

class KovraButton;
class UIScreenBase;
class VerySimpleObjectPool;

namespace UI {

class HeaderCurrencyBar;
class PowerBar;

// The bar on top of most screens: the player's level, cash and gold; on a wide screen also who plays, news and settings. One
// for the whole run, made by the screen manager; without it these operations do nothing.
// What the server gives is in the profile before its coins have flown or its case is open: WaitFor has the bars wait for them.
class Header : public MonoSingleton<Header> {
 public:
  ENUM_IN_CLASS(HeaderTarget, None = -1, Cases, Store_Gold, Store_Cash)
  static engine::Static<HeaderTarget> raceEndTarget;  // where the home screen opens after a race: chosen on the result screen

  static bool IsInfoPanelVisible();
  static void SetInfoPanelVisible(bool visible, bool showOnlyCashAndGold);
  // There it is whole, whatever page is below: an upgrade's coins fly to it. Its buttons lie behind the car's page.
  static void SetOverGarage(bool isOver);

  // For a call that changes what the player owns: the bars stand still until it is answered, and on until its winnings are to
  // be seen. A failure sets them free at once. What a new upgrade adds to the level always comes as coins, after its show.
  enum class Winnings { SeenAtOnce, FlyAsCoins, LieInCase };
  static delegateLoaded WaitFor(Winnings winnings, const delegateLoaded& answer);
  static bool AllowAnimatedCurrencyUpdate();  // whether the bars follow the profile
  static void SetAllowAnimatedCurrencyUpdate(bool to);
  static void Reset();                   // all of it, from the profile
  static void UpdateMoneyImmediately();  // even where updates aren't allowed
  static void UpdateMoney(bool updateCash, bool updateGold);
  static void UpdatePower();
  static void UpdatePowerImmediately();  // celebrates a new level
  static void InstantUpdateAllCurrencyInfo();
  static void UpdatePlayerInfo();
  static void RefreshAvatar();
  static engine::Ref<engine::Texture> GetLoadedAvatar();  // none
  static void SetCashAndGoldButtonsActive(bool active);   // and those beside them: none leads anywhere while results are shown

  // ---- coins: from one place to another, by default to the bar of their kind
  using CoinCallback = CurrencyShowerController::CoinCallback;
  struct Shower {
    engine::Ref<engine::Transform> start, end;  // none: the middle of the screen; the bar
    bool showOverPopup = false, withTextAnimation = false;
    float speedMultiplier = 1, delay = 0;   // delay: s
    CoinCallback OnCoinReachedDestination;  // none: they raise the bar
  };
  // none: nothing to fly
  static engine::Ref<CurrencyShowerController> CurrencyShower(eCurrencyType currency, int amount, const Shower& how);
  static engine::Ref<CurrencyShowerController> GetCurrencyShower(bool showOverPopup);
  static void ClearCurrencyShowers();
  static bool AreCoinsFlying();

  // ---- its buttons
  static void OnPressGoToStore(bool cashPack, bool requestFromMissingGold = false);
  static void OnPressGoToRewards();
  void PressCash() { OnPressGoToStore(true); }
  void PressGold() { OnPressGoToStore(false); }
  void PressRewards() { OnPressGoToRewards(); }
  void OnSettingsButtonPressed();
  void OnNewsButtonPressed();

  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnAwake() override;
  void OnDestroyed() override {}

 private:
  void OnScreenOpened(engine::Ref<UIScreenBase> screen);
  void TriggerResponse(bool isPortrait);
  void OnShapeChanged(bool isPortrait);
  void OnSessionStarted() { Reset(); }
  void OnNewsChanged();
  void OnCurrencyChanged(eCurrencyType currency);
  void OnShortage(Row<DServerCall> call, bool& isMoreOffered);
  bool LeadsAway() const { return leadsAway && !isOverGarage; }  // its buttons may be pressed now
  void ShowWays();
  void ShowButtons(bool areSeen);
  void ShowParts(bool isSeen);
  void GlideMoney(bool isSoft);
  void OnCoinHitsHeader(CurrencyShowerController::CoinData coin);

  engine::Ref<engine::RectTransform> powerContainer, powerCirclePosition, avatarHolderLandscape, gradientHolder;
  engine::Ref<PowerBar> powerBar;
  engine::Ref<VerySimpleObjectPool> currencyShowerPool;
  engine::Ref<HeaderCurrencyBar> cashBar, goldBar;
  engine::Ref<engine::CanvasGroup> landscapeContainer;
  engine::Ref<engine::RawImage> playerAvatar;
  engine::Ref<engine::TextLabel> playerName, newsUnreadCount;
  engine::Ref<KovraButton> newsButtonLandscape, settingsButtonLandscape, rewardsButton;
  float moneyAtRest = 0;  // units
  int64_t turned = -1;    // the frame in which the device was last turned: money doesn't glide then
  bool allowAnimatedCurrencyUpdate = true, areCoinsComing = false;
  bool showsOnlyMoney = false, isOverGarage = false, isWhole = true;
  bool leadsAway = true;
};

}  // namespace UI
