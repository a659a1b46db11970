#include "core/UnbiasedTime.h"
#include "engine/core/Assets.h"
#include "engine/storage/Files.h"
#include "game/audio/AudioManager.h"
#include "game/boot/Main.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/SlotCases.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/cases/PendingRewards.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"
#include "game/race/modes/RaceSettlement.h"
#include "game/services/AdsManager.h"
#include "server/GameServer.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/CaseInfoPopup.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/cases/CaseOpeningModule.h"
#include "ui/cases/CasePrizesPopup.h"
#include "ui/cases/CaseSlot.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/home/AlertElement.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/results/GameEndScreen.h"
#include "ui/results/RewardsScreen.h"
#include "ui/store/RaceExtenderGoldPurchasePopup.h"

using namespace engine;
using namespace world;
using UI::Popups::CaseContentPopup;

namespace {

struct CaseContent : Interface {
  static UserCaseData& Cases() { return Storage::User().CaseData(); }
  void FillSlots() {
    for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) {
      AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Rare(), callback); });
      AwaitAnswer([](auto callback) { Cases().SetCaseInSlot(Cases().GetNextPendingSlotCase(), callback); });
    }
  }
};

}  // namespace

TEST_F(CaseContent, TheFirstCaseOpensForFree) {
  SignIn();
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace1, 2);
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Tutorial_Versus_Step1(), callback); });
  if (!Cases().IsSlotFilled(0))
    AwaitAnswer([](auto callback) { Cases().SetCaseInSlot(Cases().GetNextPendingSlotCase(), callback); });
  const int64_t gold = Storage::User().Gold();

  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  ASSERT_TRUE(popup);
  const Ref<SceneObject> start = popup->object->FindDescendant("StartButton"), free = popup->object->FindDescendant("FreeButton");
  Play(1);
  EXPECT_TRUE(start->IsActive());
  EXPECT_FALSE(free->IsActive());
  EXPECT_FALSE(popup->object->FindDescendant("ChanceOfContainer")->IsActive()) << "all its cards are of one car";
  popup->OnStartUnlockCaseClicked();
  EXPECT_TRUE(Await([&] { return free->IsActive(); }));
  EXPECT_FALSE(start->IsActive());
  Play(1);
  popup->Tutorial_OnOpenFreeClicked();
  EXPECT_TRUE(Await([&] { return !popup; }));
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::VersusRace1));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
  EXPECT_GE(Storage::User().Gold(), gold);

  // With the second case, new players learn to wait, if they like.
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::VersusRace2, 2);
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Tutorial_Versus_Step2(), callback); });
  if (!Cases().IsSlotFilled(0))
    AwaitAnswer([](auto callback) { Cases().SetCaseInSlot(Cases().GetNextPendingSlotCase(), callback); });
  const auto open = [] {
    UIPopupManager::CloseAllActivePopups();
    Play(1);
    const auto shown = CaseContentPopup::ShowCaseContentPopup(0);
    Play(1);
    return shown;
  };
  const auto second = open();
  ASSERT_TRUE(second);
  second->OnStartUnlockCaseClicked();
  EXPECT_TRUE(Await([&] { return !second && Cases().IsSlotActive(0); }));
  const auto again = open();
  again->Tutorial_OnOpenFreeClicked();
  EXPECT_TRUE(Await([&] { return !again; }));
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialCompleted(Tutorial::VersusRace2));
  EXPECT_TRUE(Storage::User().TutorialData().IsTutorialInProgress(Tutorial::EndlessTakedown));
}

TEST_F(CaseContent, CasesShowTheirCardsIncludingTheLeagueBonus) {
  SignIn();
  const Row<DCase> won = Data_Common::SlotCases().Rare();
  AwaitAnswer([=](auto callback) { Cases().SetCaseAsPending(won, "Versus_4p_League05", callback); });
  if (!Cases().IsSlotFilled(0))
    AwaitAnswer([](auto callback) { Cases().SetCaseInSlot(Cases().GetNextPendingSlotCase(), callback); });
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  ASSERT_TRUE(popup);
  const auto held = Cases().GetSlotCase(0);
  held->GenerateCaseRewards();
  int cards = 0;
  for (auto& [reward, amount] : held->GeneratedRewardData->AllRewards())
    if (dynamic_cast<DCar*>(reward.Get())) cards += amount;
  EXPECT_GT(cards, won->totalCards);
  EXPECT_EQ(popup->object->FindDescendant("Cards/Amount")->Get<TextLabel>()->Text(), "x" + std::to_string(cards));
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"1,000+", "x5", "Rares", "Chance of", "Epic", "Unlocking takes", "6H"}));
  const auto slot = Create<CaseSlot>("home/case-slot");
  slot->SetSlot(0);
  const Ref<TextLabel> league = slot->object->FindDescendant("League")->Get<TextLabel>();
  EXPECT_TRUE(league->object->IsActive());
  EXPECT_THAT(league->Text(), testing::HasSubstr("5"));
  EXPECT_THAT(Texts(slot->object), testing::Contains("<b>6</b>H"));
  AwaitAnswer([](auto answer) { Cases().ActivateCaseSlot(0, answer); });
  slot->SetSlot(0);
  Frames(2);
  const std::vector<std::string> texts = Texts(slot->object);
  EXPECT_THAT(texts, testing::Contains("Speed Up"));
  EXPECT_THAT(texts, testing::Contains(testing::AnyOf("<b>06</b>H <b>00</b>M", "<b>05</b>H <b>59</b>M")))
      << "a second may have passed";
}

TEST_F(CaseContent, WithoutAFreeSlotThePlayerSeesTheFilledOnes) {
  SignIn();
  FillSlots();
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  EXPECT_FALSE(RaceSettlement::AskForCase(*versus, nullptr, false, -1));
  EXPECT_TRUE(RaceSettlement::AskForCase(*versus, nullptr, false, 1));
  ASSERT_TRUE(Await([] { return Cases().AreAnySlotCasesPending(); }));
  UI::GameEndScreen::GoToNextScreen();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));

  const Ref<SlotCaseModule> module = Templates::Make("cases/SlotCaseModule", screens->Canvas()->object)->Get<SlotCaseModule>();
  const Ref<CaseAnimation> presenter = CaseAnimation::Create();
  module->SetCaseAnimation(presenter);
  module->SetCaseData(Cases().GetNextPendingSlotCase());
  module->SetVisible(true, Transition::Instant);
  module->Hurry();
  const Ref<SceneObject> full = module->object->FindDescendant("CaseSlotsFullContainer");
  EXPECT_TRUE(Await([&] { return full->IsActive(); }));
  const Ref<CaseSlot> slot = full->FindDescendant("Slot3")->Get<CaseSlot>();
  EXPECT_TRUE(slot->CaseData());
  slot->OnClicked();
  EXPECT_TRUE(popups->CurrentPopup().As<UI::Popups::CaseContentPopup>());
}

TEST_F(CaseContent, ThePlayerIsAskedAboutEachCaseWithoutASlot) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));  // the real one
  SignIn();
  FillSlots();
  // The cases of a race and of its rematch, and an instant one, which comes first.
  for (const Row<DCase> won : std::initializer_list<Row<DCase>>{
           Data_Common::SlotCases().Rare(), Data_Common::SlotCases().Epic(), DCase::GetCase(eCaseType::UpdateApp)})
    AwaitAnswer([won](auto callback) { Cases().SetCaseAsPending(won, callback); });
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return RewardsScreen::IsRewardScreenOpen() && !UIScreenManager::Transitioning(); }));
  const auto screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>();
  const auto module = screen->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> question = module->object->FindDescendant("CaseSlotsFullContainer");
  const auto cards = screen->object->Get<CaseOpeningModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> next = screen->object->FindDescendant("SummaryNextButton");  // after the last card
  int asked = 0;
  EXPECT_TRUE(Await([&] {
    if (UIScreenManager::CurrentScreen() != UIScreenType::Rewards) return true;
    if (module->IsVisible()) module->Hurry();
    if (UIScreenManager::Transitioning()) return false;
    if (question->IsActive() && !UI::Spinner::IsVisible()) {
      ++asked;
      module->OnContinueButtonPressed();
    } else if (next->IsActive()) next->Get<KovraButton>()->onClick();
    else if (cards->ShowsLastCard()) cards->OnButtonClick();
    else screen->HandleBackButton();  // the next card
    return false;
  }));
  EXPECT_EQ(asked, 2);
  EXPECT_FALSE(Cases().AreAnySlotCasesPending());
}

TEST_F(CaseContent, OpeningAReadyCaseMakesRoomForTheNewOne) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));  // the real one
  server::GameServer server;
  server.TrustPlayers();  // with cases that nobody has won
  server.Start(0, Files::DataFolder());
  Storage::ServerSettings().SetServerURL(server.Address());
  SignIn();
  FillSlots();
  AwaitAnswer([](auto answer) { Cases().ActivateCaseSlot(1, answer); });
  server.PassTime(24 * 3600);
  UnbiasedTime::ApplyCustomTimeOffset(UnbiasedTime::Now() + 24 * 3600 * Clock::TicksPerSecond);
  AwaitAnswer([](auto answer) { Cases().SetCaseAsPending(Data_Common::SlotCases().Epic(), answer); });
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return RewardsScreen::IsRewardScreenOpen() && !UIScreenManager::Transitioning(); }));
  const auto screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>();
  const Ref<SceneObject> question = screen->object->FindDescendant("CaseSlotsFullContainer");
  ASSERT_TRUE(Await([&] { return question->IsActive(); }));
  question->FindDescendant("Slot2")->Get<CaseSlot>()->OnClicked();
  const auto cards = screen->object->Get<CaseOpeningModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> next = screen->object->FindDescendant("SummaryNextButton");
  ASSERT_TRUE(Await([&] {
    if (cards->IsVisibleAndNotTransitioning() && !next->IsActive()) cards->OnButtonClick();
    return next->IsActive();
  }));
  EXPECT_FALSE(Cases().IsSlotFilled(1));
  next->Get<KovraButton>()->onClick();
  EXPECT_TRUE(Await([] { return Cases().IsSlotFilled(1) && !Cases().AreAnySlotCasesPending(); }));
  EXPECT_EQ(Cases().GetSlotCase(1)->caseType, eCaseType::Epic);
}

TEST_F(CaseContent, TheBackKeySkipsCardsExceptTheLast) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));  // the real one
  SignIn();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(DCase::GetCase(eCaseType::UpdateApp), callback); });
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return RewardsScreen::IsRewardScreenOpen() && !UIScreenManager::Transitioning(); }));
  const auto screen = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>();
  const auto cards = screen->object->Get<CaseOpeningModule>(Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> next = screen->object->FindDescendant("SummaryNextButton");
  const auto press = [&] { screen->HandleBackButton(); };
  ASSERT_TRUE(Await([&] { return press(), cards->IsVisibleAndNotTransitioning() && cards->ShowsLastCard(); }));
  for (int times = 0; times < 20; ++times) {
    press();
    Play(.3);
  }
  EXPECT_FALSE(next->IsActive());
  cards->OnButtonClick();
  EXPECT_TRUE(Await([&] { return next->IsActive(); }));
}

// The server refuses the call, and the screen itself offers gold.
TEST_F(CaseContent, ACaseIsKeptIfThePlayerLacksGoldToOpenIt) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));  // the real one
  PlatformStore::SetInstance(std::make_shared<TestStore>());
  SignIn();
  FillSlots();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Epic(), callback); });
  const int gold = Storage::User().Gold();
  AwaitAnswer([=](auto callback) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, -gold, callback); });
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return RewardsScreen::IsRewardScreenOpen() && !UIScreenManager::Transitioning(); }));
  const auto module = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()->object->Get<SlotCaseModule>(
      Scope::Descendants, Inactive::Include);
  const Ref<SceneObject> question = module->object->FindDescendant("CaseSlotsFullContainer");
  ASSERT_TRUE(Await([&] { return question->IsActive(); }));
  for (const bool buys : {false, true}) {
    SCOPED_TRACE(buys);
    module->OnOpenButtonPressed();
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Races_ExtenderGoldPurchase); }));
    Play(1);
    const auto offer = popups->CurrentPopup().As<UI::Popups::RaceExtenderGoldPurchasePopup>();
    if (buys) offer->OnSpecialOfferPressed();
    else offer->ClosePopup();
    EXPECT_TRUE(Await([&] { return Cases().AreAnySlotCasesPending() != buys; }));
    Play(1);
    EXPECT_EQ(question->IsActive(), !buys);
    EXPECT_FALSE(UI::Spinner::IsVisible());
  }
  const auto cards = UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()->object->Get<CaseOpeningModule>(
      Scope::Descendants, Inactive::Include);
  EXPECT_TRUE(Await([&] {
    if (UIScreenManager::CurrentScreen() != UIScreenType::Rewards) return true;
    const Ref<SceneObject> next = cards->object->FindDescendant("SummaryNextButton");
    if (next->IsActive()) next->Get<KovraButton>()->onClick();
    else if (cards->IsVisibleAndNotTransitioning()) cards->OnButtonClick();
    return false;
  })) << "it isn't asked about again";
}

TEST_F(CaseContent, ANewCarIsRevealedEvenIfThePlayerSkipsItsCards) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));  // the real one
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  const auto& call = Data_Common::ServerCalls().profileUpdateInventory();
  PendingRewards::Current.rewards = MakeShared<RewardData>();
  PendingRewards::Current.rewards->AddRewards(Data_Cars::car().civic().Get(), 3);
  PendingRewards::Current.sendToServer = true;
  UIScreenManager::SwitchScreen(UIScreenType::Rewards);
  ASSERT_TRUE(Await([&] { return !call->CanStartCall(); }));
  PendingRewards::SetupRewards(nullptr);  // all cards are seen before the server has answered
  UIScreenManager::GetCurrentScreenInstance<RewardsScreen>()->HandleNextButton();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }));
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(CaseContent, TheDeviceRemembersACaseUntilItIsOpen) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));  // the real one
  SignIn();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(eCaseType::UpdateApp, callback); });
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return RewardsScreen::IsRewardScreenOpen() && !Cases().AreAnyInstantCasesPending(); }));
  Cases().LoadLocalCache();  // as if the game had been closed while the case arrived
  EXPECT_TRUE(Cases().AreAnyInstantCasesPending());
}

TEST_F(CaseContent, TheSpinnerIsShownWhileACaseWaitsForTheServer) {
  Templates::SetText("screens/RewardsScreen", ReadAsset("templates/screens/RewardsScreen.json"));  // the real one
  SignIn();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(eCaseType::UpdateApp, callback); });
  UI::GameEndScreen::GoToNextScreen();
  ASSERT_TRUE(Await([] { return !Data_Common::ServerCalls().caseClaimInstant()->CanStartCall(); }));
  EXPECT_TRUE(UI::Spinner::IsVisible());
}

// The game was closed while it asked the player about the case.
TEST_F(CaseContent, TheNextStartAsksAgainAboutACaseWithoutASlot) {
  Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));  // the real one
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  FillSlots();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Epic(), callback); });
  UIScreenManager::SwitchScreen(UIScreenType::Home);
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_TRUE(Cases().GetCaseWithoutSlot());
}

TEST_F(CaseContent, OnTheHomeScreenTheBackKeySpeedsUpNewCases) {
  Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));  // the real one
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Epic(), callback); });
  Go(UIScreenType::Home);
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  const Ref<SlotCaseModule> module = home->object->Get<SlotCaseModule>(Scope::Descendants, Inactive::Include);
  ASSERT_TRUE(Await([&] { return UIPopupManager::CloseAllActivePopups(), module->IsVisible(); }));
  EXPECT_TRUE(home->object->FindDescendant("CaseImage")->Get<RawImage>()->GetTexture()) << "without a picture it is white";
  home->HandleBackButton();
  ASSERT_TRUE(Await([&] { return Cases().IsSlotFilled(0); }));
  Play(.9);
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "nobody wants to quit";
  home->SelectTab(MainNavModules::Store);
  Play(2);
  UIPopupManager::CloseAllActivePopups();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Epic(), callback); });
  Cases().OnSlotCasesWon();
  ASSERT_TRUE(Await([&] { return Cases().IsSlotFilled(1); }));
  EXPECT_EQ(home->mainNav->GetSelectedModule(), MainNavModules::Race) << "there are the slots";
}

// The game was closed before the race had requested its case.
TEST_F(CaseContent, TheHomeScreenWaitsForTheCaseOfAnUnsettledRace) {
  SignIn();
  const Value race = Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"results", Value::Map{{"raceID", "r1"}}},
      {"step", 1}, {"versus", "Versus_4p"}, {"place", 1}};
  Storage::Set("raceSettlement", WriteJson(race));
  Make<Main>();
  bool isUpToDate = false;
  HomeScreenUserUpdater::UpdateUserData(To(this, [&] { isUpToDate = true; }));
  EXPECT_TRUE(Await([&] { return isUpToDate; }));
  EXPECT_TRUE(Cases().AreAnySlotCasesPending());
}

TEST_F(CaseContent, ATapSpeedsUpTheFlightOfACaseToItsSlot) {
  SignIn();
  AwaitAnswer([](auto callback) { Cases().SetCaseAsPending(Data_Common::SlotCases().Rare(), callback); });
  const Ref<SlotCaseModule> module = Templates::Make("cases/SlotCaseModule", screens->Canvas()->object)->Get<SlotCaseModule>();
  std::vector<Ref<CaseSlot>> slots;
  for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) {
    slots.push_back(Templates::Make("home/case-slot", screens->Canvas()->object)->Get<CaseSlot>());
    slots.back()->SetSlot(i);
  }
  const Ref<CaseAnimation> presenter = CaseAnimation::Create();
  module->SetCaseAnimation(presenter);
  module->SetCaseSlotsObject(slots);
  module->SetCaseData(Cases().GetNextPendingSlotCase());
  module->SetVisible(true, Transition::Instant);
  EXPECT_FALSE(slots[0]->CaseData());
  EXPECT_TRUE(slots[0]->object->FindDescendant("First")->IsActive()) << "it says how to win one";
  EXPECT_FALSE(slots[1]->object->FindDescendant("First")->IsActive());
  module->Hurry();  // skips the drop and the flight
  EXPECT_TRUE(Await([&] { return Cases().IsSlotFilled(0); }));
  Frames(2);
  EXPECT_TRUE(slots[0]->CaseData());
  EXPECT_FALSE(slots[0]->object->FindDescendant("First")->IsActive());
  Play(.4);
  EXPECT_TRUE(module->IsVisible());
  EXPECT_LT(module->object->FindDescendant("Backdrop")->Get<Image>()->Alpha(), .05f) << "what lies behind is light again";
  Play(.6);
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(module->HasFailed() || Cases().AreAnySlotCasesPending());
}

TEST_F(CaseContent, AReadyCasePulsesWithoutInterruption) {
  SignIn();
  FillSlots();
  AwaitAnswer([](auto callback) { Cases().ActivateCaseSlot(0, callback); });
  UnbiasedTime::ApplyCustomTimeOffset(UnbiasedTime::Now() + 24 * 3600 * Clock::TicksPerSecond);
  const auto slot = Create<CaseSlot>("home/case-slot");
  slot->SetSlot(0);
  ASSERT_EQ(slot->State(), CaseSlotState::Available);
  EXPECT_TRUE(slot->object->FindDescendant("Open")->IsActive());
  EXPECT_FALSE(slot->object->FindDescendant("Timer")->IsActive());
  const auto size = [&] { return RectOf(*slot->object->FindDescendant("Filled")).LossyScale().x; };
  float last = size(), widest = 0, changes = 0;
  for (int frame = 0; frame < 200; ++frame) {
    if (frame % 40 == 20) slot->SetSlot(0);  // another case's popup was closed
    Frames();
    const float step = std::abs(size() - last);
    last = size();
    widest = std::max(widest, step);
    changes += step;
  }
  EXPECT_GT(changes, .1f);
  EXPECT_LT(widest, .01f);
}

TEST_F(CaseContent, ACaseThatBecomesReadyIsAnnounced) {
  SignIn();
  KovraAudio::AudioManager::Initialize();
  FillSlots();
  AwaitAnswer([](auto callback) { Cases().ActivateCaseSlot(0, callback); });
  const auto slot = Create<CaseSlot>("home/case-slot");
  slot->SetSlot(0);
  const auto next = Create<CaseSlot>("home/case-slot");
  next->SetSlot(1);
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  Play(1);
  ASSERT_TRUE(popup && slot->State() == CaseSlotState::Unlocking);
  ASSERT_FALSE(next->object->FindDescendant("Hint")->IsActive());
  UnbiasedTime::ApplyCustomTimeOffset(Cases().GetTimeWhenSlotClaimable(0));
  EXPECT_TRUE(Await([&] { return slot->object->FindDescendant("Open")->IsActive(); }));
  EXPECT_TRUE(Data_Audio::sounds().UICaseAvailable()->IsPlaying());
  EXPECT_TRUE(next->object->FindDescendant("Hint")->IsActive()) << "it can be opened now";
  EXPECT_TRUE(Await([&] { return !popup; })) << "nothing is left to be hurried";
}

TEST_F(CaseContent, PayingIsNotOfferedForACaseThatCanBeStarted) {
  SignIn();
  FillSlots();
  AwaitAnswer([](auto callback) { Cases().ActivateCaseSlot(0, callback); });
  const auto popup = CaseContentPopup::ShowCaseContentPopup(1);
  const auto shows = [&](const char* name) { return popup->object->FindDescendant(name)->IsActive(); };
  Play(1);
  ASSERT_TRUE(shows("OpenButton") && !shows("StartButton"));
  UnbiasedTime::ApplyCustomTimeOffset(Cases().GetTimeWhenSlotClaimable(0));
  EXPECT_TRUE(Await([&] { return shows("StartButton") && !shows("OpenButton"); })) << "the other one is open";
}

TEST_F(CaseContent, HintsInviteToStartACaseWhileNoneIsUnlocking) {
  SignIn();
  FillSlots();
  const auto slot = Create<CaseSlot>("home/case-slot");
  Templates::SetText("test/badge", R"({ "use": "widgets/alert-badge", "AlertElement": { "alertType": "Cases_SlotNotActive" } })");
  const auto badge = Create<AlertElement>("test/badge");
  for (const bool isOneOpening : {false, true}) {
    if (isOneOpening) AwaitAnswer([](auto callback) { Cases().ActivateCaseSlot(0, callback); });
    slot->SetSlot(1);
    Play(3);
    EXPECT_EQ(slot->object->FindDescendant("Hint")->IsActive(), !isOneOpening);
    EXPECT_EQ(badge->object->FindDescendant("Dot")->IsActive(), !isOneOpening);
  }
}

TEST_F(CaseContent, AdvertsShortenTheWaitOnlyWithThePlayersConsent) {
  SignIn();
  FillSlots();
  AwaitAnswer([](auto callback) { Cases().ActivateCaseSlot(0, callback); });
  AdsManager::Init();
  const auto shows = [](Ref<CaseContentPopup> popup, const char* part) { return popup->object->FindDescendant(part)->IsActive(); };
  const auto other = CaseContentPopup::ShowCaseContentPopup(1);
  Play(1);
  EXPECT_TRUE(shows(other, "Other")) << "one at a time";
  EXPECT_FALSE(shows(other, "StartButton")) << "one at a time";
  for (const bool hasAgreed : {false, true}) {
    UIPopupManager::CloseAllActivePopups();
    Play(1);
    AwaitAnswer([=](auto answer) {
      Storage::User().SettingsData().SetGDPRConsent({.hasConsentedTerms = hasAgreed, .hasSeenUnderageShopMessage = true}, answer);
    });
    const auto popup = CaseContentPopup::ShowCaseContentPopup(0, {});
    Play(1);
    EXPECT_EQ(shows(popup, "WatchAdButton"), hasAgreed);
    if (!hasAgreed) continue;
    const int64_t before = Cases().GetTimeWhenSlotClaimable(0);
    popup->OnClickWatchAd();
    Play(7);
    EXPECT_TRUE(Await([&] { return !popup; }));
    EXPECT_NEAR(double(before - Cases().GetTimeWhenSlotClaimable(0)) / Clock::TicksPerSecond, 3600, 60);
  }
}

TEST_F(CaseContent, OpeningEarlyCostsWhatTheButtonShows) {
  SignIn();
  FillSlots();
  AwaitAnswer([](auto answer) { Cases().ActivateCaseSlot(0, answer); });
  AwaitAnswer([](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, 1000, answer); });
  const int gold = Storage::User().Gold();
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  Play(1);
  const std::string price = popup->object->FindDescendant("OpenButton/Cost")->Get<TextLabel>()->Text();
  popup->OnOpenNowClicked();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  if (popup) popup->OnOpenNowClicked();  // a second press comes too late
  Play(.5);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message));
  const int won = PendingRewards::Current.rewards->GetCurrenyReward(Data_Common::CurrencyRewards().Gold()->id);
  EXPECT_EQ(price, "<sprite name=Gold_Black> " + std::to_string(gold + won - Storage::User().Gold()));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
}

TEST_F(CaseContent, ACaseCanBeOpenedAfterGoingToTheStoreForGold) {
  SignIn();
  FillSlots();
  AwaitAnswer([](auto answer) { Cases().ActivateCaseSlot(0, answer); });
  const int gold = Storage::User().Gold();
  AwaitAnswer([=](auto answer) { Storage::User().InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, -gold, answer); });
  Go(UIScreenType::Home);
  for (const char* time : {"first", "second"}) {
    const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
    Play(1);
    popup->OnOpenNowClicked();
    ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }, 5)) << time;
    Play(1);
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();  // to the store
    Play(1);
    EXPECT_FALSE(popup) << time;
  }
}

TEST_F(CaseContent, APressOpensACaseOnceItIsReady) {
  Templates::SetText("screens/HomeScreen", ReadAsset("templates/screens/HomeScreen.json"));  // the real one
  server::GameServer server;
  server.TrustPlayers();  // with cases that nobody has won
  server.Start(0, Files::DataFolder());
  Storage::ServerSettings().SetServerURL(server.Address());
  SignIn();
  FillSlots();
  AwaitAnswer([](auto answer) { Cases().ActivateCaseSlot(0, answer); });
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Go(UIScreenType::Home);
  ASSERT_TRUE(Await([] { return !UIScreenManager::Transitioning(); }));
  Play(1);
  UIPopupManager::CloseAllActivePopups();
  const auto slots = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()->RaceModule()->RaceListModule()->CaseSlots();
  for (const bool isOver : {false, true}) {
    if (isOver) {
      server.PassTime(24 * 3600);
      UnbiasedTime::ApplyCustomTimeOffset(UnbiasedTime::Now() + 24 * 3600 * Clock::TicksPerSecond);
    }
    Storage::User().OnSessionStarted();
    slots[0]->OnClicked();
    EXPECT_TRUE(Await([&] {
      return isOver ? UIScreenManager::CurrentScreen() == UIScreenType::Rewards : popups->IsPopupOpen(UIPopupType::CaseContent);
    }));
    EXPECT_NE(Cases().IsSlotFilled(0), isOver);
    UIPopupManager::CloseAllActivePopups();
  }
}

TEST_F(CaseContent, TheWarningOfFullSlotsCanBeSwitchedOff) {
  const auto popup = UIPopupManager::Open(UIPopupType::CaseSlotsFull);
  ASSERT_TRUE(popup);
  Play(1);
  const RectTransform& toggle = RectOf(*popup->object->FindDescendant("Toggle"));
  for (const bool isOff : {true, false, true}) {
    Tap(toggle.ToScreen()(toggle.Rect().Center()));
    Play(.5);
    EXPECT_EQ(UserSettingsData::Ignore_SlotsFullMessage(), isOff);
  }
}

TEST_F(CaseContent, TheWarningOfFullSlotsStandsBesideItsPictureInAnyLanguage) {
  Screen::SetDeviceSize(1920, 1080);
  Play(.5);
  for (auto& language : EnumNames<DCopy::eLanguage>::All()) {
    if (language.value < 0 || language.value >= int(DCopy::eLanguage::LENGTH)) continue;
    DCopy::SetLanguage(DCopy::eLanguage(language.value));
    const auto popup = UIPopupManager::Open(UIPopupType::CaseSlotsFull);
    ASSERT_TRUE(popup);
    Play(1);
    const RectTransform& picture = RectOf(*popup->object->FindDescendant("CaseIcon"));
    for (const char* part : {"Title", "Body"}) {
      const Ref<TextLabel> text = popup->object->FindDescendant(part)->Get<TextLabel>();
      const float end = text->rect.ToScreen()(text->rect.Rect().min + text->Layout().ink.max).x;
      EXPECT_LT(end, picture.ToScreen()(picture.Rect().min).x) << text->Text();
    }
    UIPopupManager::CloseAllActivePopups();
    Play(.5);
  }
}

TEST_F(CaseContent, TheTooltipOfACaseStaysOnTheScreen) {
  for (const float x : {20.f, 540.f, 1060.f}) {
    const auto bubble = UI::CaseInfoTooltipManager::Show(
        *Data_Common::SlotCases().Rare(), {x, 900, 0}, screens->Canvas()->object, UI::CaseInfoTooltip::Direction::Up);
    Play(1);
    const Box box{bubble->rect.ToScreen()(bubble->rect.Rect().At({0, 0})), bubble->rect.ToScreen()(bubble->rect.Rect().At({1, 1}))};
    EXPECT_GE(box.min.x, 0) << x;
    EXPECT_LE(box.max.x, 1080) << x;
    EXPECT_TRUE(box.Contains({std::clamp(x, box.min.x, box.max.x), 920})) << x;
    EXPECT_NEAR(bubble->object->FindDescendant("PointerContainer")->Transform()->Position().x, x, 1);
    Tap({540, 300});  // anywhere
    Play(1);
    EXPECT_FALSE(bubble->object->IsActive());
  }
}

TEST_F(CaseContent, EachTapOnAPrizeShowsItsContents) {
  const auto challenge = MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Item(0));
  const auto popup = UI::Popups::CasePrizesPopup::ShowCasePrizesPopup(challenge);
  ASSERT_TRUE(popup);
  Play(1);
  for (auto& picture : popup->object->All<RawImage>(Scope::Descendants))
    EXPECT_TRUE(picture->GetTexture()) << picture->object->Path();
  const auto prizes = popup->object->All<UI::Popups::CaseInfoItem>(Scope::Descendants);
  ASSERT_GT(prizes.size(), 3u);
  for (const size_t prize : {size_t(0), prizes.size() - 1, size_t(0)}) {
    Tap(prizes[prize]->rect.ToScreen()(prizes[prize]->rect.Rect().Center()));
    Play(.5);
    const auto bubble = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
    ASSERT_TRUE(bubble) << prize;
    EXPECT_TRUE(bubble->object->IsActive()) << prize;
    EXPECT_TRUE(prizes[prize]->object->Get<RawImage>(Scope::Descendants)->GetTexture());
  }
  popup->object->FindDescendant("CloseButton")->Get<KovraButton>()->Press();
  Play(1);
  EXPECT_FALSE(popup || SceneObject::FindInScenes<UI::CaseInfoTooltip>()) << "all that is seen";
}

TEST_F(CaseContent, AnEventShowsTheRequirementForItsCase) {
  using UI::Popups::CaseInfoPopup;
  const Row<DGameMode> challenge = Data_Gameplay::Challenges().Item(0);
  const auto series = MakeShared<SpecialEventInfo>(Data_Series::Series().Item(0));
  const std::tuple<Shared<EventInfo>, std::string, std::string> events[] = {
      {MakeShared<ChallengeInfo>(Data_Gameplay::Challenges().Item(0)),
          UICopy::Popup_CaseInfo_Challenge_Leaderboard()->Vars(challenge->NameSplit()), ""},
      {series, UICopy::Popup_CaseInfo_Race_Complete()->copy(), UICopy::General_Incomplete()->copy()}};
  for (auto& [event, requirement, condition] : events) {
    const auto popup = CaseInfoPopup::ShowCaseInfoPopup(event, {});
    ASSERT_TRUE(popup);
    Play(1);
    EXPECT_THAT(Texts(popup->object), testing::Contains(requirement));
    EXPECT_EQ(std::ranges::count(Texts(popup->object), condition) > 0, !condition.empty());
    EXPECT_EQ(popup->object->All<UI::Popups::CaseInfoItem>(Scope::Descendants).empty(), !condition.empty()) << "a list of ranks";
    popup->object->FindDescendant("CaseButton")->Get<KovraButton>()->Press();
    Play(.5);
    EXPECT_TRUE(SceneObject::FindInScenes<UI::CaseInfoTooltip>()->object->IsActive());
    popup->object->FindDescendant("CloseButton")->Get<KovraButton>()->Press();
    Play(1);
    EXPECT_FALSE(popup);
  }
}
