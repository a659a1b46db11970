#pragma once
#include <cstdint>
#include "core/MonoSingleton.h"
#include "engine/interface/Graphics.h"
#include "game/data/Enums.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/Transition.h"
#include "ui/results/CurrencyShowerController.h"

class KovraButton;
class UIScreenBase;
class VerySimpleObjectPool;

namespace UI {

class HeaderCurrencyBar;
class PowerBar;

struct InfoPanelOptions {  // which parts of the header are visible
  bool showOnlyCashAndGold = false;
};

// The bar at the top of most screens: the player's level, cash and gold; on a wide screen also name and avatar, news and settings.
// In its functions, "power" means the points that lead to the player's next level, and "info panel" the whole header.
// The screen manager creates one instance for the whole run; without it, the static functions are no-ops.
//   Header.cpp        visible parts, player info, buttons
//   HeaderMoney.cpp   the bars for level and money, and the coins that fly to them
class Header : public MonoSingleton<Header> {
 public:
  ENUM_IN_CLASS(HeaderTarget, None = -1, Cases, Store_Gold, Store_Cash)
  static engine::Static<HeaderTarget> raceEndTarget;  // where the home screen opens after a race, chosen on the result screen

  // ---- visible parts
  static bool IsInfoPanelVisible();
  static void SetInfoPanelVisible(bool visible, InfoPanelOptions options = {});
  // Over the garage, the whole header is visible regardless of the page below, since an upgrade's coins fly to it. Its buttons are
  // hidden, since they would lie behind the car's page.
  static void SetOverGarage(bool isOver);
  static void SetCashAndGoldButtonsActive(bool active);  // shows or hides all buttons; they are hidden while results are shown

  // ---- player info
  static void Reset();  // reads everything from the profile, including level and money
  static void UpdatePlayerInfo();
  static void RefreshAvatar();
  static engine::Ref<engine::Texture> GetLoadedAvatar();  // null if there is none

  // ---- level and money; these follow the profile by themselves, unless updates are held back
  static void UpdateMoney(bool updateCash = true, bool updateGold = true);  // counts to the new amounts
  static void UpdatePower();                                                // animates the level's progress
  static void InstantUpdateAllCurrencyInfo();  // updates money and level without animation; no-op while the header is hidden

  // ---- the same, but also while updates are held back
  static void UpdateMoneyImmediately();
  static void UpdatePowerImmediately();  // also opens the celebration of a new level

  // ---- holding updates back
  // The profile contains winnings as soon as the server has granted them, but the bars must not show them before their animation.
  // So HoldUpdates wraps the callback of each server call that changes what the player owns. With the server's answer, the bars
  // show expenses. They show winnings at the time that `until` names. A failed call ends the hold at once.
  enum class Until {
    Answered,     // for upgrades and repairs, which bring neither cash nor gold
    CoinsLanded,  // ended by the last coin, or at once if `answer` starts no coins
    CaseOpened    // ended by the screen that opens the case
  };
  static delegateLoaded HoldUpdates(Until until, const delegateLoaded& answer);
  // BeginHold keeps the bars at their present values; EndHold lets them follow the profile's next change. To show the present
  // amounts, call UpdateMoney or UpdatePower afterwards.
  static void BeginHold();
  static void EndHold();
  static bool AllowAnimatedCurrencyUpdate();  // false while updates are held back

  // ---- coins that fly from one place to another, by default to the bar of their kind
  using CoinCallback = CurrencyShowerController::CoinCallback;
  struct ShowerOptions {
    engine::Ref<engine::Transform> start;   // default: the middle of the screen
    engine::Ref<engine::Transform> end;     // default: the bar
    bool showOverPopup = false;             // above all popups
    bool withTextAnimation = false;         // the amount rises as a text
    float speedMultiplier = 1;              // factor for the speed of the coins; at least 1
    float delay = 0;                        // s
    CoinCallback OnCoinReachedDestination;  // default: raises the bar
  };
  // Returns null if there is nothing to animate.
  static engine::Ref<CurrencyShowerController> CurrencyShower(eCurrencyType currency, int amount, const ShowerOptions& options);
  static engine::Ref<CurrencyShowerController> GetCurrencyShower(bool showOverPopup);  // showOverPopup: above all popups
  static void ClearCurrencyShowers();
  static bool AreCoinsFlying();

  // ---- its buttons
  struct StoreRequest {
    bool cashPack = false;                // offers for cash; otherwise for gold
    bool requestFromMissingGold = false;  // highlights the pack that suffices
  };
  static void OnPressGoToStore(StoreRequest request);
  static void OnPressGoToRewards();
  void PressCash() { OnPressGoToStore({.cashPack = true}); }
  void PressGold() { OnPressGoToStore({.cashPack = false}); }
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
  // ---- visible parts
  void OnScreenOpened(engine::Ref<UIScreenBase> screen);
  void OnOrientationChanged(bool isPortrait);
  void TriggerResponse(bool isPortrait);  // shows or hides the parts that only landscape has
  void UpdateVisibleParts(Transition transition);
  engine::RectTransform& MoneyRect() const;  // contains the bars for cash and gold
  void SlideMoney(Transition transition);
  void PlaceMoney();

  // ---- visible buttons
  bool AreButtonsActive() const { return areButtonsAllowed && !isOverGarage; }
  void UpdateButtons();
  void ShowButtonsIfActive(bool areVisible);

  // ---- the player's profile
  void OnSessionStarted() { Reset(); }
  void OnNewsChanged();
  void OnCurrencyChanged(eCurrencyType currency);
  void OnShortage(Row<DServerCall> call, bool& isMoreOffered);
  static void ShowExpenses();
  void SetHeld(bool isHeld);

  // ---- coins
  engine::Ref<engine::Transform> DestinationOf(eCurrencyType currency) const;  // where coins of this currency fly to
  void OnCoinHitsHeader(CurrencyShowerController::CoinData coin);

  // ---- set by the template
  engine::Ref<engine::RectTransform> powerContainer;
  engine::Ref<engine::RectTransform> powerCirclePosition;
  engine::Ref<engine::RectTransform> avatarHolderLandscape;
  engine::Ref<engine::RectTransform> gradientHolder;
  engine::Ref<PowerBar> powerBar;
  engine::Ref<VerySimpleObjectPool> currencyShowerPool;
  engine::Ref<HeaderCurrencyBar> cashBar;
  engine::Ref<HeaderCurrencyBar> goldBar;
  engine::Ref<engine::CanvasGroup> landscapeContainer;
  engine::Ref<engine::RawImage> playerAvatar;
  engine::Ref<engine::TextLabel> playerName;
  engine::Ref<engine::TextLabel> newsUnreadCount;
  engine::Ref<KovraButton> newsButtonLandscape;
  engine::Ref<KovraButton> settingsButtonLandscape;
  engine::Ref<KovraButton> rewardsButton;

  // ---- visible parts
  bool showsOnlyMoney = false;  // as requested by the page; has no effect over the garage
  bool isOverGarage = false;
  bool isFullyVisible = true;      // the parts beside the money are visible now
  bool areButtonsAllowed = true;   // see SetCashAndGoldButtonsActive
  float moneyPosition = 0;         // units; x position of cash and gold at rest
  int64_t lastRotationFrame = -1;  // frame of the device's last rotation, in which the money isn't animated

  // ---- holding updates back
  bool allowAnimatedCurrencyUpdate = true;  // false while updates are held back
  bool areCoinsExpected = false;            // coins fly to the bars, which are updated when the last one lands
};

}  // namespace UI
