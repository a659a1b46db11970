/*
 * Checks what survives when the server refuses an action: an open consent popup, a case still
 * waiting for a slot, a saved look, an unclaimed payment and the way past the age gate. The
 * fixture fills the account first and only then switches to the refusing server, so each test body
 * starts with calls being refused. The tests act through popups, modules or data classes, await
 * the error and then look at the state left behind. Steps that have to succeed run in
 * WithOwnServer or after UseOwnServer.
 */
#include "game/data/sheets/common/GoldPacks.h"
#include "tests/ui/Refusals.h"
#include "tests/ui/store/TestStore.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/account/PrivacyPopups.h"
#include "ui/cases/CaseSlot.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/store/Purchases.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using namespace UI::Popups;

// If the consent can't be saved, the player can try again or close the popup.
TEST_F(Refusals, LeaveTheConsentPopupOpen) {
  const struct {
    void (*askFor)(const UIPopupBase::ClosedCallback&);
    const char* button;
  } questions[] = {
      {&PrivacyTermsPopup::ShowPrivacyTermsPopup, "ConsentButton"},
      {&PrivacyUnderageShopPopup::ShowPrivacyUnderageShopPopup, "ProceedButton"},
  };
  for (auto& [askFor, button] : questions) {
    SCOPED_TRACE(button);
    askFor({});
    world::Play(1);
    const Ref<UIPopupBase> question = popups->CurrentPopup();
    // Only a popup that contains a checkbox gets it ticked before its button is pressed.
    if (const auto checkBox = question->object->Get<Toggle>(Scope::Descendants)) checkBox->SetValue(true);
    question->object->FindDescendant(button)->Get<KovraButton>()->Press();
    // A failed ASSERT inside ConfirmError only leaves that function, so this wrapper is needed to
    // end the test as well.
    ASSERT_NO_FATAL_FAILURE(ConfirmError());
    ASSERT_TRUE(question) << "the popup has closed";
    // Closed by hand, so that CurrentPopup finds the next question in the next round.
    question->ClosePopup();
    world::Play(1);
  }
}

TEST_F(Refusals, LoseNoCaseThatWasWon) {
  UserCaseData& cases = Storage::User().CaseData();
  // The fixture has already moved its own pending case into slot 0, so this one is left for
  // GetNextPendingSlotCase below.
  WithOwnServer([&] { AwaitSuccess([&](auto answer) { cases.SetCaseAsPending(Data_Common::SlotCases().Epic(), answer); }); });

  const Ref<SlotCaseModule> module = Templates::Make("cases/SlotCaseModule", screens->Canvas()->object)->Get<SlotCaseModule>();
  const Ref<CaseAnimation> caseAnimation = CaseAnimation::Create();
  module->SetCaseAnimation(caseAnimation);
  module->SetCaseSlotsObject({Create<CaseSlot>("home/case-slot")});
  module->SetCaseData(cases.GetNextPendingSlotCase());
  module->SetVisible(true, Transition::Instant);  // after the case's animation, the module tries to put the case into a slot

  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  EXPECT_TRUE(module->HasFailed());
  EXPECT_FALSE(module->IsVisible());
  EXPECT_FALSE(UI::Spinner::IsVisible());
  // The refused call must leave the case pending, so that it can still be put into a slot later.
  EXPECT_TRUE(cases.AreAnySlotCasesPending());
}

// Saved looks of a car are called favourites or presets in names.
TEST_F(Refusals, KeepTheWorkshopOpen) {
  // A car with one saved look
  const auto civic = Car(Data_Cars::car().civic());
  // One look in two places: there is room to save another, and one to delete.
  civic->ParseFavourites(ReadJson(R"({"slots": 2, "bodykitSlots": {"1": "Car=civic;Paint=paint_gloss_redatomic"}})"));

  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {civic->DCar()};
  settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
  const auto garage = GarageCarPopup::Open(settings);
  const Ref<GarageCarViewCustomize> workshop = garage->GarageView()->CustomizeView();
  // The buttons are pressed only once the workshop has reached this state.
  ASSERT_TRUE(world::Await([&] { return workshop->CurrentState() == GarageCarViewCustomize::State::Nodes; }));
  world::Play(1);
  const auto press = [&](const char* button) { workshop->object->FindDescendant(button)->Get<KovraButton>()->Press(); };
  press("ButtonRandomise");  // a look that can be saved
  world::Play(1);

  const struct {
    const char* purpose;
    std::function<void()> perform;
  } actions[] = {
      {"to save a look", [&] { press("ButtonSavePreset"); }},
      {"to delete a look", [&] { workshop->DeletePreset(0); }},
      {"to buy a place for another look", [&] { workshop->ShowFavoriteSlotPurchasePopup(); }},
  };
  for (auto& [purpose, perform] : actions) {
    SCOPED_TRACE(purpose);
    perform();
    world::Play(1);
    // An action may ask for confirmation first, in the same kind of popup that shows errors. Only
    // the error message contains the refusal code, which tells the two apart.
    const bool isQuestionOpen = Message() && !TellsError();
    if (isQuestionOpen) Message()->OnConfirmPressed();
    ASSERT_NO_FATAL_FAILURE(ConfirmError());
    EXPECT_EQ(popups->CurrentPopup(), garage);
    // A look saved despite the refusal would make this 2, a deleted one 0.
    EXPECT_EQ(civic->GetFavouriteCount(), 1);
  }
}

TEST_F(Refusals, LoseNoPayment) {
  const auto store = std::make_shared<TestStore>();
  PlatformStore::SetInstance(store);
  // Buying from the store alone leaves a payment that Claim then has to report to the server.
  store->Buy(Data_Common::GoldPacks().Item("GoldPack_005")->iap->SKU(), "", {});
  EXPECT_EQ(AwaitAnswer([](auto answer) { Purchases::Claim(answer); }), refusal);
  EXPECT_EQ(store->payments.size(), 1u) << "the payment is lost, so the next start can't claim it";
  EXPECT_FALSE(UI::Spinner::IsVisible());
}

TEST_F(Refusals, AtTheAgeGateCanBeRetried) {
  EXPECT_EQ(AwaitAnswer([](auto done) { Storage::User().Logout(done); }), refusal);  // the game signs out all the same
  Go(UIScreenType::AgeGate);
  const Ref<SceneObject> gate = screens->GetCurrentScreenInstance()->object;
  gate->Get<Slider>(Scope::Descendants)->SetValue(.3f);  // 30 years
  gate->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  world::Play(1);

  // The game signs the player in whether or not the terms are accepted.
  popups->CurrentPopup()->object->FindDescendant("DeclineButton")->Get<KovraButton>()->Press();
  // ConfirmError isn't used here, since it would confirm the message while the server still
  // refuses.
  ASSERT_TRUE(world::Await([&] { return Message(); }, 5));
  world::Play(1);

  // The switch has to come before the confirmation, which starts the next attempt; otherwise that
  // would be refused, too.
  UseOwnServer();
  Message()->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UserStart; }));
}
