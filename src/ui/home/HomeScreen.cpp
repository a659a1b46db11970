/*
 * Builds the tabs of the home screen, prepares the profile at each opening and decides what the
 * player sees first. AtCreation creates the tabs and hands them to mainNav, which from then on
 * holds the selected index and does the switching. OnScreenOpen ends the last race, waits for the
 * server and then offers popups, or leaves for the rewards screen. ParseHistoryTag and
 * GetHistoryTag restore and save the player's place as a tab plus a tag that only this tab
 * understands.
 */
#include "ui/home/HomeScreen.h"
#include "core/Timers.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/boot/Main.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/cars/Settings.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserNewsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserStoreData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/HideFlags.h"
#include "game/profile/server/ServerSettings.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/effects/ColorGradeManager.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/NameGeneratorPopup.h"
#include "ui/cases/HomeCaseShow.h"
#include "ui/events/HomeLiveEventsModule.h"
#include "ui/garage/HomeGarageGridModule.h"
#include "ui/home/CriticalNewsPopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeCrewsModule.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreenUserUpdater.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/SalePopup.h"

using namespace engine;
using UI::Header, UI::Popups::MessagePopup;

REGISTER(HomeScreen);

HomeScreen::HomeScreen() { screenType = UIScreenType::Home; }

void HomeScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(mainNav);
  FIELD(homeModuleTemplates);
}

void HomeScreen::AtCreation() {
  UIScreenBase::AtCreation();
  for (auto& path : homeModuleTemplates) {
    const Ref<HomeScreenModule> module = Assets::LoadAndInstantiate<HomeScreenModule>(path, object);
    // The size before push_back is the index that this module is about to get, so the first one
    // gets 0. Siblings, homeModules and MainNavModules must share one order, because Module and
    // MainNav use the enum's value as an index.
    module->object->SetSiblingIndex(int(homeModules.size()));
    // Tabs stay inactive until mainNav selects one.
    module->object->SetActive(false);
    homeModules.push_back(module);
  }
  mainNav->SetModules(homeModules);
  Storage::User().NewsData().OnCriticalNews.Add<&HomeScreen::ForceCriticalNews>(this);
  Storage::User().CaseData().OnSlotCasesWon.Add<&HomeScreen::CheckSlotCases>(this);
}

// ---- opening

Routine HomeScreen::OnScreenOpen() {
  LeaveLastRace();
  UIScreenManager::ClearScreenHistory();
  KovraAudio::AudioManager::PlayMainMusic();
  mainNav->SetLocked(false);

  // Must come before UpdateUserData, which waits for the carAdd call among others. If the request
  // started later, that wait could end before the car has arrived.
  AddDefaultCar();
  co_await HomeScreenUserUpdater::UpdateUserData();
  // The header is refreshed after the wait, since the answers may have changed what it shows.
  Header::EndHold();
  Header::InstantUpdateAllCurrencyInfo();
  Storage::User().StatsData().PlaytimeChanged();

  // These popups open even if LeaveForRewards then closes them: they open again when the player returns to this screen.
  if (Storage::User().TutorialData().ShouldShowNameSelection())
    UI::Popups::NameGeneratorPopup::ShowNameGeneratorPopup(
        To<&HomeScreen::OnNameGeneratorClosed>(this), /*backButtonAllowed=*/true);
  else CheckCriticalNews();
  // With a reward pending, the routine ends here, so sales, the base class's opening and the
  // maintenance message are skipped this time.
  if (LeaveForRewards()) co_return;
  UpdateProfile();
  ShowSales();
  co_await UIScreenBase::OnScreenOpen();
  ShowMaintenance();
}

void HomeScreen::LeaveLastRace() {
  if (auto colorGrading = ColorGradeManager::Instance()) colorGrading->ApplyScheme(COLORGRADE_ENVIRONMENT::cgScheme_garage);
  Timers::GameTimeScaleBackToOriginal();
  UserProgressData& progress = Storage::User().ProgressData();
  // Each exchange moves the current value to the previous one and leaves null behind. If the
  // screen opens again and no new race has set the current values, the previous ones become null
  // too.
  progress.previousGameMode = std::exchange(progress.currentGameMode, nullptr);
  progress.previousRace = std::exchange(progress.currentRace, nullptr);
  progress.currentLadderRound = nullptr;
  progress.currentMission = nullptr;
}

// Adds the default car if the player has no car after the training, since races need a car.
void HomeScreen::AddDefaultCar() {
  UserGarageData& garage = Storage::User().GarageData();
  if (!garage.StoredCars().empty() || !Storage::User().TutorialData().IsTutorialCompleted(Tutorial::Training)) return;
  const auto onAdded = To(this, [this](Row<DServerCall> item, int error) {
    // CAR_ALREADY_OWNED counts as success, because the player then has the car that this request
    // was for. A destroyed screen doesn't try again.
    if (error == ErrorCode::SUCCESS || error == ErrorCode::CAR_ALREADY_OWNED || IsDestroyed()) return;
    // The retry runs the whole method, so its checks apply again and no request is sent if a car
    // has been stored in the meantime.
    ShowUnhandledError(item, error, {.callback = To<&HomeScreen::AddDefaultCar>(this)});  // tries again after the message
  });
  garage.AddMissingDefaultCar(Data_Cars::car().Item(Data_Cars::Settings().Globals()->defaultCar), onAdded);
  HideFlags::RequestSection("hideGarage");  // if the answer gets lost, the next session asks the server for the garage again
}

// Also used by CheckSlotCases. A case goes before a new level, which is looked at only if no case
// is waiting.
bool HomeScreen::LeaveForRewards() {
  const UserCaseData& cases = Storage::User().CaseData();
  // A case can lack a slot, for instance if the game was closed while it asked the player about it.
  const auto caseWithoutSlot = cases.GetCaseWithoutSlot();
  const bool hasCase = caseWithoutSlot || cases.AreAnyInstantCasesPending();
  if (!hasCase) return Storage::User().ShowLevelUpIfPending({.forceIfTransitioning = true});

  // Null if only instant cases are pending. It is assigned even then, so that no case from an
  // earlier visit remains.
  PendingRewards::Current.raceCase = caseWithoutSlot;
  // Forced, because OnScreenOpen gets here while the screen is still opening.
  PendingRewards::OpenWithNavigationTarget(UIScreenType::None, {.forceIfTransitioning = true});
  return true;
}

// Updates the parts of the profile that are due. After a race, HomeScreenUserUpdater doesn't do this.
void HomeScreen::UpdateProfile() {
  if (Storage::User().IsSessionRoutineRunning()) return;
  try {  // an error here mustn't keep the screen closed
    Storage::User().CheckSessionUpdateTimes({});
  } catch (...) {
    ReportException(this);
  }
}

void HomeScreen::ShowSales() {
  UserStoreData& store = Storage::User().StoreData();
  const bool isTutorialOver = Storage::User().TutorialData().IsTutorialCompleted(Tutorial::EndlessTakedown);
  // The name selection or news that OnScreenOpen has just opened counts as a popup, so sales then
  // wait for a later opening.
  const bool isScreenFree = UIScreenManager::CurrentScreen() == UIScreenType::Home && !UIPopupManager::IsAnyPopupOpen();
  if (store.SalesDisplayedAtLaunch || !isTutorialOver || !isScreenFree) return;

  const auto items = store.GetAllStoreItemsOnSale();
  if (items.empty()) return;
  // Set only once there is something to show. An empty list leaves the flag alone, and a later
  // opening looks for sales again.
  store.SalesDisplayedAtLaunch = true;
  UI::Popups::SalePopup::ShowSalePopup(items, {});
}

// Announces each maintenance of the server once.
void HomeScreen::ShowMaintenance() {
  // Static, so a newly created home screen still knows what was announced. A maintenance that
  // moves to another time has a different start and is announced again.
  static Static<int64_t> announcedStart;
  const int64_t start = Storage::ServerSettings().TimeMaintenanceStarts;  // ticks; 0 if none is planned
  if (start <= 0 || start == announcedStart.value) return;
  // Stored before the choice below, so a start that is too old for a message is marked as handled
  // too.
  announcedStart.value = start;

  constexpr int64_t hour = 3600 * Clock::TicksPerSecond;
  const int64_t now = UnbiasedTime::Now();
  // At 10:00, a start at 10:20 gives the message with a timer, one at 09:30 the overdue message,
  // and one at 08:30 none.
  const bool isOverdue = start <= now && start >= now - hour;
  if (start > now) MessagePopup::ShowMessagePopupWithTimer(Data_UI::MessagePopup().Server_MaintenanceStart(), start, {});
  else if (isOverdue) MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Server_MaintenanceStartOverdue(), {});
}

// ---- tabs

Ref<HomeScreenModule> HomeScreen::Module(MainNavModules tab) const {
  // A negative value turns into a huge size_t, so this one comparison rejects both ends of the
  // range.
  return size_t(tab) < homeModules.size() ? homeModules[size_t(tab)] : nullptr;
}

Ref<HomeStoreModule> HomeScreen::StoreModule() const { return Module(MainNavModules::Store).As<HomeStoreModule>(); }
Ref<HomeGarageGridModule> HomeScreen::GarageModule() const { return Module(MainNavModules::Garage).As<HomeGarageGridModule>(); }
Ref<HomeRaceModule> HomeScreen::RaceModule() const { return Module(MainNavModules::Race).As<HomeRaceModule>(); }
Ref<HomeLiveEventsModule> HomeScreen::liveEventsModule() const { return Module(MainNavModules::Events).As<HomeLiveEventsModule>(); }
Ref<HomeCrewsModule> HomeScreen::CrewsModule() const { return Module(MainNavModules::Crews).As<HomeCrewsModule>(); }

HomeHistoryTag HomeScreen::StoreTag(eCurrencyType currency) {
  auto& rows = Data_Common::CurrencyRewards();
  // Every currency other than Cash leads to the gold section.
  return {MainNavModules::Store, Row<DCurrency>(currency == eCurrencyType::Cash ? rows.Cash() : rows.Gold())};
}

// Returns the tag of the place that the player chose on the results screen, and clears that choice. Empty without a choice.
static std::any TakeRaceEndTag() {
  using Target = Header::HeaderTarget;
  switch (std::exchange(Header::raceEndTarget.value, Target::None)) {
    case Target::Cases: return MainNavModules::Race;  // this tab has the slots for cases
    case Target::Store_Cash: return HomeScreen::StoreTag(eCurrencyType::Cash);
    case Target::Store_Gold: return HomeScreen::StoreTag(eCurrencyType::Gold);
    default: return {};
  }
}

void HomeScreen::ParseHistoryTag(const std::any& historyTag) {
  Storage::User().ProgressData().CheckSpecialEventsCompletion();
  const std::any raceEndTag = TakeRaceEndTag();
  // The choice from the results screen wins over the history. It is taken only once, so the next
  // opening follows the history again.
  OpenTag(raceEndTag.has_value() ? raceEndTag : historyTag);
  CheckSlotCases();
}

// Opens a tab (MainNavModules), or a place within a tab (HomeHistoryTag). Any other tag opens the race tab, and so do all places
// during restricted tutorials.
void HomeScreen::OpenTag(const std::any& tag) {
  // With a pointer, any_cast returns null for another type or an empty tag instead of throwing,
  // which lets both fall through to the race tab.
  const HomeHistoryTag* place = std::any_cast<HomeHistoryTag>(&tag);
  if (place && !Storage::User().TutorialData().IsInRestrictedTutorial()) {
    // Selecting comes first: SetIndex changes the current index before it returns, so the next
    // line gives the inner tag to the tab just chosen.
    mainNav->SetIndex(place->index, Transition::Instant);
    mainNav->GetCurrentModule()->ParseHistoryTag(place->tag);
    return;
  }
  // A place that was refused during a tutorial isn't a MainNavModules, so it ends up as the race
  // tab here.
  const MainNavModules* tab = std::any_cast<MainNavModules>(&tag);
  SelectTab(tab ? *tab : MainNavModules::Race);
}

std::any HomeScreen::GetHistoryTag() {
  const Ref<HomeScreenModule> module = mainNav->GetCurrentModule();
  // The tab's own tag is nested in the screen's tag, and OpenTag unpacks it in the same way.
  return module ? std::any(HomeHistoryTag{mainNav->GetSelectedModule(), module->GetHistoryTag()}) : std::any();
}

std::string HomeScreen::ActivePart() const {
  // The index is negative until the first tab is selected.
  return mainNav->CurrentIndex() < 0 ? "" : std::string(EnumNames<MainNavModules>::Of(mainNav->GetSelectedModule()));
}

void HomeScreen::HandleBackButton() {
  // The order matters: a running show of cases takes the key first, then the garage, then the
  // search for opponents. Only after these does the key change tabs or quit.
  if (IsShowingCases()) return object->Get<HomeCaseShow>()->Hurry();

  // In the garage tab, the back key closes the list of filters, and doesn't leave the tab.
  const Ref<HomeScreenModule> garage = Module(MainNavModules::Garage);
  if (garage && garage->IsVisibleAndNotTransitioning()) return garage->HandleBackButton();
  if (RaceModule()->IsFindingOpponents()) return RaceModule()->HandleBackButton();

  // The race tab is the last stop. From the store, the first press selects the race tab and the
  // second calls QuitApp.
  if (mainNav->GetSelectedModule() == MainNavModules::Race) Main::QuitApp();
  else SelectTab(MainNavModules::Race);
}

// ---- cases

void HomeScreen::CheckSlotCases() {
  const UserCaseData& cases = Storage::User().CaseData();
  // The result can be ignored, since LeaveForRewards returns true whenever a case lacks a slot.
  // Such a case goes first, and the show for the slots doesn't begin.
  if (cases.GetCaseWithoutSlot()) LeaveForRewards();
  else if (cases.AreAnySlotCasesPending()) object->Get<HomeCaseShow>()->Begin();
}

bool HomeScreen::IsShowingCases() const { return object->Get<HomeCaseShow>()->IsRunning(); }

// ---- news

void HomeScreen::CheckCriticalNews() {
  if (!Storage::User().TutorialData().IsInRestrictedTutorial()) UI::Popups::CriticalNewsPopup::ShowPending(this);
}

// The event can arrive while another screen is current. It is ignored then, and the check in
// OnScreenOpen takes over at the next opening.
void HomeScreen::ForceCriticalNews() {
  const UserTutorialData& tutorials = Storage::User().TutorialData();
  // While a name must still be chosen, news waits for OnNameGeneratorClosed.
  const bool isBusyWithTutorial = !tutorials.HasCompletedTutorial() || tutorials.ShouldShowNameSelection();
  if (UIScreenManager::CurrentScreen() == UIScreenType::Home && !isBusyWithTutorial) CheckCriticalNews();
}

void HomeScreen::OnNameGeneratorClosed(Ref<UIPopupBase>) {
  Header::Reset();
  // The popup can outlive this screen, so the header is reset in any case, but news needs the
  // living screen.
  if (!IsDestroyed()) CheckCriticalNews();
}
