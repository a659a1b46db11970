/*
 * Follows a case through its slot: how it arrives, unlocks, becomes ready and is opened, and which
 * hints and warnings the player sees meanwhile. The fixtures change the player's data, and the
 * tests then check which parts of a slot's view are active. SetSlot makes a view read its slot
 * again, so it is called after some changes; when a case becomes ready, the view has to notice by
 * itself. Unlocking is finished by moving the clock, not by waiting.
 */
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/ui/cases/CaseOwner.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/home/AlertElement.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"

using namespace engine;
using namespace world;

namespace {

// Looks only inside the given slot, because the views of several slots have parts with the same
// names.
bool Shows(Ref<CaseSlot> slot, const char* part) { return slot->object->FindDescendant(part)->IsActive(); }

// ---- a case arrives

TEST_F(CaseOwner, TheFirstSlotExplainsHowToWinACaseWhileAllAreEmpty) {
  SignIn();
  const Ref<CaseSlot> firstSlot = ShowSlot(0);
  EXPECT_TRUE(Shows(firstSlot, "First"));
  EXPECT_FALSE(Shows(ShowSlot(1), "First"));

  Win(Data_Common::SlotCases().Rare());
  PutNextCaseInSlot();
  // The same index again: this makes the view read the slot, which now holds a case.
  firstSlot->SetSlot(0);
  EXPECT_FALSE(Shows(firstSlot, "First"));
}

TEST_F(CaseOwner, ATapSpeedsUpTheFlightOfACaseToItsSlot) {
  SignIn();
  Win(Data_Common::SlotCases().Rare());
  std::vector<Ref<CaseSlot>> slots;
  for (int i = 0; i < UserCaseData::CaseSlotsMax; ++i) slots.push_back(ShowSlot(i));
  const Ref<SlotCaseModule> module = Create<SlotCaseModule>("cases/SlotCaseModule");
  const Ref<CaseAnimation> animation = CaseAnimation::Create();
  module->SetCaseAnimation(animation);
  module->SetCaseSlotsObject(slots);
  module->SetCaseData(Cases().GetNextPendingSlotCase());
  module->SetVisible(true, Transition::Instant);
  // The case is still pending, so the flight has a visible start: an empty slot.
  EXPECT_FALSE(slots[0]->CaseData());

  module->Hurry();  // as a tap does
  // The data are filled first. The view gets two more frames to follow, far less than a flight
  // that wasn't hurried would need.
  ASSERT_TRUE(Await([&] { return Cases().IsSlotFilled(0); }));
  Frames(2);
  EXPECT_TRUE(slots[0]->CaseData()) << "the case is still flying";

  // The module closes half a second later. Meanwhile, its dark backdrop fades out.
  Play(.4);
  EXPECT_TRUE(module->IsVisible());
  EXPECT_LT(module->object->FindDescendant("Backdrop")->Get<Image>()->Alpha(), .05f);
  // Together with the .4 s above, this makes a full second, well past the half second after which
  // the module closes.
  Play(.6);
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(module->HasFailed());
  EXPECT_FALSE(Cases().AreAnySlotCasesPending());
}

// ---- a case becomes ready

TEST_F(UnlockingCase, IsAnnouncedWhenItIsReady) {
  // Needed for the last check, which asks whether a sound is playing.
  KovraAudio::AudioManager::Initialize();
  const Ref<CaseSlot> slot = ShowSlot(0);
  ASSERT_EQ(slot->State(), CaseSlotState::Unlocking);
  FinishUnlocking();
  // Nobody calls SetSlot after the clock has moved, so the view must find out by itself that the
  // time is over.
  EXPECT_TRUE(Await([&] { return Shows(slot, "Open"); }));
  EXPECT_FALSE(Shows(slot, "Timer"));
  EXPECT_TRUE(Data_Audio::sounds().UICaseAvailable()->IsPlaying());
}

TEST_F(UnlockingCase, InvitesToStartTheNextOneWhenItIsReady) {
  ShowSlot(0);  // this view updates the views of the other slots when its case is ready
  const Ref<CaseSlot> nextSlot = ShowSlot(1);
  // The case in slot 0 is still unlocking, so there is no invitation to start another.
  ASSERT_FALSE(Shows(nextSlot, "Hint"));
  FinishUnlocking();
  EXPECT_TRUE(Await([&] { return Shows(nextSlot, "Hint"); }));
}

TEST_F(UnlockingCase, PulsesWithoutInterruptionOnceItIsReady) {
  // Comes before ShowSlot, so the view starts with a case that is ready and no change of state
  // disturbs the measurement.
  FinishUnlocking();
  const Ref<CaseSlot> slot = ShowSlot(0);
  ASSERT_EQ(slot->State(), CaseSlotState::Available);

  // The scale includes that of all parents, so the pulse is measured whichever of these objects it
  // moves.
  const auto size = [&] { return RectOf(*slot->object->FindDescendant("Filled")).LossyScale().x; };
  float previous = size();
  float largestStep = 0;
  float distance = 0;
  // Five updates with 40 frames each. If an update restarted the pulse, the size would jump: from
  // 1.05 back to 1, for example, is a step of .05, above the limit of .01.
  for (int update = 0; update < 5; ++update) {
    slot->SetSlot(0);  // the slot is updated now and then, for example after the popup of another case
    for (int frame = 0; frame < 40; ++frame) {
      Frames();
      const float step = std::abs(size() - previous);
      previous = size();
      largestStep = std::max(largestStep, step);
      distance += step;
    }
  }
  // Adds up growing and shrinking. Without this check, a case that stands still would pass the one
  // for jumps.
  EXPECT_GT(distance, .1f) << "the case doesn't pulse";
  EXPECT_LT(largestStep, .01f) << "the pulse jumps";
}

TEST_F(CaseOwnerWhoWaits, APressOpensACaseOnceItIsReady) {
  UseRealTemplate("screens/HomeScreen");
  FillSlots();
  StartUnlocking(0);
  // The test needs the plain home screen, without a tutorial that guides the player.
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Go(UIScreenType::Home);
  ASSERT_TRUE(Await([] { return !UIScreenManager::Transitioning(); }));
  Play(1);
  CloseAllPopups();  // such as news
  const auto home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  const Ref<CaseSlot> slot = home->RaceModule()->RaceListModule()->CaseSlots()[0];

  // The case is still unlocking, so the first press only shows its contents and leaves it in the
  // slot.
  slot->OnClicked();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::CaseContent); }));
  EXPECT_TRUE(Cases().IsSlotFilled(0));
  CloseAllPopups();

  // Moves the server's clock and the game's clock by the same day, so both agree that the case is
  // ready.
  PassADay();
  Storage::User().OnSessionStarted();  // as after a sign-in: the game then asks the server for its time
  slot->OnClicked();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_FALSE(Cases().IsSlotFilled(0));
}

// ---- locked cases

TEST_F(UnlockingCase, CanBeFollowedByALockedOneInTheSameView) {
  const Ref<CaseSlot> slot = ShowSlot(0);
  ASSERT_EQ(slot->State(), CaseSlotState::Unlocking);
  // The view must drop the state of slot 0. The case in slot 1 was never started, so it is locked.
  slot->SetSlot(1);
  EXPECT_EQ(slot->State(), CaseSlotState::Locked);
}

TEST_F(CaseOwner, HintsInviteToStartACaseWhileNoneIsUnlocking) {
  SignIn();
  // Full slots with nothing unlocking: the situation in which both the hint and the badge should
  // appear.
  FillSlots();
  const Ref<CaseSlot> slot = ShowSlot(1);
  Templates::SetText("test/badge", R"({ "use": "widgets/alert-badge", "AlertElement": { "alertType": "Cases_SlotNotActive" } })");
  const auto badge = Create<AlertElement>("test/badge");
  const auto isBadgeShown = [&] { return badge->object->FindDescendant("Dot")->IsActive(); };
  Play(3);  // the badge is updated every few seconds
  EXPECT_TRUE(Shows(slot, "Hint"));
  EXPECT_TRUE(isBadgeShown());

  StartUnlocking(0);
  // The case was started in slot 0, but the hint in slot 1 has to go as well, since it depends on
  // all slots.
  slot->SetSlot(1);
  Play(3);
  EXPECT_FALSE(Shows(slot, "Hint"));
  EXPECT_FALSE(isBadgeShown());
}

// ---- the warning that all slots are full

TEST_F(CaseOwner, TheWarningOfFullSlotsCanBeSwitchedOff) {
  const auto popup = UIPopupManager::Open(UIPopupType::CaseSlotsFull);
  ASSERT_TRUE(popup);
  Play(1);
  // The values expected after each tap. The first is true, so the test relies on the warning being
  // switched on at the start.
  for (const bool isOff : {true, false, true}) {
    Tap(PointerDispatcher::CenterOf(*popup->object->FindDescendant("Toggle")));
    Play(.5);
    EXPECT_EQ(UserSettingsData::Ignore_SlotsFullMessage(), isOff);
  }
}

TEST_F(CaseOwner, TheWarningOfFullSlotsDoesNotOverlapItsPictureInAnyLanguage) {
  ResizeScreen(landscapeScreen);
  Play(.5);
  for (auto& language : EnumNames<DCopy::eLanguage>::All()) {
    const bool isLanguage = language.value >= 0 && language.value < int(DCopy::eLanguage::LENGTH);  // excludes LENGTH, for example
    if (!isLanguage) continue;
    // Set before the popup opens, so its texts are created in this language.
    DCopy::SetLanguage(DCopy::eLanguage(language.value));
    const auto popup = UIPopupManager::Open(UIPopupType::CaseSlotsFull);
    ASSERT_TRUE(popup);
    Play(1);
    const RectTransform& picture = RectOf(*popup->object->FindDescendant("CaseIcon"));
    const float pictureStart = picture.ToScreen()(picture.Rect().min).x;
    for (const char* part : {"Title", "Body"}) {
      const Ref<TextLabel> text = popup->object->FindDescendant(part)->Get<TextLabel>();
      // Measures where the drawn text ends, not the label, which may be wider than its text. If
      // the label starts at -200 and the ink reaches 150 into it, the text ends at -50, which is
      // then converted to the screen.
      const float textEnd = text->rect.ToScreen()(text->rect.Rect().min + text->Layout().ink.max).x;
      EXPECT_LT(textEnd, pictureStart) << text->Text();
    }
    // The next language needs a popup of its own, not one that still shows the previous texts.
    CloseAllPopups();
  }
}

}  // namespace
