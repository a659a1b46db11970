#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ui/cases/CaseOwner.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/home/AlertElement.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"

using namespace engine;
using namespace world;
using UI::Popups::CaseContentPopup;

TEST_F(CaseOwner, ATapSpeedsUpTheFlightOfACaseToItsSlot) {
  SignIn();
  Win(Data_Common::SlotCases().Rare());
  const Ref<SlotCaseModule> module = Templates::Make("cases/SlotCaseModule", screens->Canvas()->object)->Get<SlotCaseModule>();
  std::vector<Ref<CaseSlot>> slots;
  for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) {
    slots.push_back(Templates::Make("home/case-slot", screens->Canvas()->object)->Get<CaseSlot>());
    slots.back()->SetSlot(i);
  }
  const Ref<CaseAnimation> animation = CaseAnimation::Create();
  module->SetCaseAnimation(animation);
  module->SetCaseSlotsObject(slots);
  module->SetCaseData(Cases().GetNextPendingSlotCase());
  module->SetVisible(true, Transition::Instant);
  EXPECT_FALSE(slots[0]->CaseData());
  EXPECT_TRUE(slots[0]->object->FindDescendant("First")->IsActive()) << "the first slot doesn't explain how to win a case";
  EXPECT_FALSE(slots[1]->object->FindDescendant("First")->IsActive());
  module->Hurry();  // as a tap does
  EXPECT_TRUE(Await([&] { return Cases().IsSlotFilled(0); }));
  Frames(2);
  EXPECT_TRUE(slots[0]->CaseData());
  EXPECT_FALSE(slots[0]->object->FindDescendant("First")->IsActive());
  Play(.4);
  EXPECT_TRUE(module->IsVisible());
  EXPECT_LT(module->object->FindDescendant("Backdrop")->Get<Image>()->Alpha(), .05f) << "the home screen is still dimmed";
  Play(.6);
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(module->HasFailed());
  EXPECT_FALSE(Cases().AreAnySlotCasesPending());
}

TEST_F(CaseOwner, AReadyCasePulsesWithoutInterruption) {
  SignIn();
  FillSlots();
  StartUnlocking(0);
  SetTime(UnbiasedTime::Now() + secondsPerDay * Clock::TicksPerSecond);
  const auto slot = Create<CaseSlot>("home/case-slot");
  slot->SetSlot(0);
  ASSERT_EQ(slot->State(), CaseSlotState::Available);
  EXPECT_TRUE(slot->object->FindDescendant("Open")->IsActive());
  EXPECT_FALSE(slot->object->FindDescendant("Timer")->IsActive());
  const auto size = [&] { return RectOf(*slot->object->FindDescendant("Filled")).LossyScale().x; };
  float previous = size(), largestStep = 0, distance = 0;
  for (int frame = 0; frame < 200; ++frame) {
    if (frame % 40 == 20) slot->SetSlot(0);  // the slot is updated now and then, for example after the popup of another case
    Frames();
    const float step = std::abs(size() - previous);
    previous = size();
    largestStep = std::max(largestStep, step);
    distance += step;
  }
  EXPECT_GT(distance, .1f) << "the case doesn't pulse";
  EXPECT_LT(largestStep, .01f) << "the pulse jumps";
}

TEST_F(CaseOwner, ACaseThatBecomesReadyIsAnnounced) {
  SignIn();
  KovraAudio::AudioManager::Initialize();
  FillSlots();
  StartUnlocking(0);
  const auto slot = Create<CaseSlot>("home/case-slot");
  slot->SetSlot(0);
  const auto otherSlot = Create<CaseSlot>("home/case-slot");
  otherSlot->SetSlot(1);
  const auto popup = CaseContentPopup::ShowCaseContentPopup(0);
  Play(1);
  ASSERT_TRUE(popup);
  ASSERT_EQ(slot->State(), CaseSlotState::Unlocking);
  ASSERT_FALSE(otherSlot->object->FindDescendant("Hint")->IsActive());
  SetTime(Cases().GetTimeWhenSlotClaimable(0));
  EXPECT_TRUE(Await([&] { return slot->object->FindDescendant("Open")->IsActive(); }));
  EXPECT_TRUE(Data_Audio::sounds().UICaseAvailable()->IsPlaying());
  EXPECT_TRUE(otherSlot->object->FindDescendant("Hint")->IsActive()) << "no hint that the other case can be started now";
  EXPECT_TRUE(Await([&] { return !popup; })) << "the popup offers to speed up a case that is ready";
}

TEST_F(CaseOwner, ALockedCaseFollowsAnUnlockingOneInItsSlot) {
  SignIn();
  FillSlots();
  StartUnlocking(0);
  const auto slot = Create<CaseSlot>("home/case-slot");
  slot->SetSlot(0);
  ASSERT_EQ(slot->State(), CaseSlotState::Unlocking);
  slot->SetSlot(1);
  EXPECT_EQ(slot->State(), CaseSlotState::Locked);
}

TEST_F(CaseOwner, HintsInviteToStartACaseWhileNoneIsUnlocking) {
  SignIn();
  FillSlots();
  const auto slot = Create<CaseSlot>("home/case-slot");
  Templates::SetText("test/badge", R"({ "use": "widgets/alert-badge", "AlertElement": { "alertType": "Cases_SlotNotActive" } })");
  const auto badge = Create<AlertElement>("test/badge");
  const auto areHintsShown = [&] {
    slot->SetSlot(1);
    Play(3);
    const bool isBadgeShown = badge->object->FindDescendant("Dot")->IsActive();
    EXPECT_EQ(slot->object->FindDescendant("Hint")->IsActive(), isBadgeShown);
    return isBadgeShown;
  };
  EXPECT_TRUE(areHintsShown());
  StartUnlocking(0);
  EXPECT_FALSE(areHintsShown());
}

TEST_F(CaseOwnerWhoWaits, APressOpensACaseOnceItIsReady) {
  UseRealTemplate("screens/HomeScreen");
  FillSlots();
  StartUnlocking(0);
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Go(UIScreenType::Home);
  ASSERT_TRUE(Await([] { return !UIScreenManager::Transitioning(); }));
  Play(1);
  UIPopupManager::CloseAllActivePopups();
  const auto slots = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()->RaceModule()->RaceListModule()->CaseSlots();
  slots[0]->OnClicked();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::CaseContent); }))
      << "the popup with the ways to open the case doesn't appear";
  EXPECT_TRUE(Cases().IsSlotFilled(0));
  UIPopupManager::CloseAllActivePopups();

  PassADay();
  Storage::User().OnSessionStarted();  // as after a sign-in: the game then asks the server for its time
  slots[0]->OnClicked();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
}

TEST_F(CaseOwner, TheWarningOfFullSlotsCanBeSwitchedOff) {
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

TEST_F(CaseOwner, TheWarningOfFullSlotsDoesNotOverlapItsPictureInAnyLanguage) {
  Screen::SetDeviceSize(1920, 1080);
  Play(.5);
  for (auto& language : EnumNames<DCopy::eLanguage>::All()) {
    const bool isLanguage = language.value >= 0 && language.value < int(DCopy::eLanguage::LENGTH);  // excludes LENGTH, for example
    if (!isLanguage) continue;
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
