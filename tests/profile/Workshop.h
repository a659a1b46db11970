#pragma once
#include <ranges>
#include <stdexcept>
#include <string>
#include <vector>
#include "engine/interface/Template.h"
#include "game/data/sheets/ui/Copy/FloatingText.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/profile/Player.h"
#include "tests/toolkit/framework/PopupsOnly.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/workshop/GarageCarViewCustomize.h"
#include "ui/workshop/GarageCustomizeNodeSelector.h"
#include "ui/workshop/PartButtons.h"
#include "ui/workshop/PartsBar.h"

// A player who customises a car. The screen first shows signs on the car, called nodes, one for each type of part. Behind a node
// are groups of parts, and in a group its parts.
struct Workshop : Player {
  using Type = DPart::ePartType;
  using State = GarageCarViewCustomize::State;
  static constexpr double transition = .5;  // s, between the views of the workshop

  Workshop() {
    Start(existingPlayer);
    User().TutorialData().ForceSetAllTutorialProgressComplete();
    const auto popups = MakePopupsOnly();
    engine::Templates::Make("widgets/Spinner", popups->Canvas()->object);  // the complete interface would create the spinner itself
    UI::Spinner::Hide();
    car = User().GarageData().GetCar("g1");  // the civic, see existingPlayer
    Open();
  }
  void TearDown() override { EXPECT_FALSE(UI::Spinner::IsVisible()) << "a call hasn't hidden the spinner"; }

  // ---- what the player does
  void Open() {
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = {car->DCar()};
    settings.GarageViewData.SelectedCar = car->DCar();
    settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
    garage = GarageCarPopup::Open(settings)->GarageView();
    EXPECT_TRUE(world::Await([&] { return garage->CustomizeView()->CurrentState() == State::Nodes; }));
    view = garage->CustomizeView();
    world::Play(1);  // waits until the signs can be pressed
  }
  void Press(const char* name) {
    view->object->FindDescendant(name)->Get<KovraButton>()->Press();
    world::Play(transition);
  }
  // The functions TUTORIAL_… have nothing to do with tutorials here: the game uses them to point at buttons.
  void OpenParts(Type type) {
    const auto nodes = view->object->Get<GarageCustomizeNodeSelector>(engine::Scope::Descendants, engine::Inactive::Include);
    nodes->TUTORIAL_GetNode(type)->object->FindDescendant("Content")->Get<KovraButton>()->Press();
    world::Play(transition);
  }
  // Opens a group of the current type of part; the first one contains all parts.
  void OpenGroup(int group) {
    Bar().TUTORIAL_GetActiveScrollerItem(group)->Button()->Press();
    world::Play(transition);
  }
  void OpenPaints() {
    OpenParts(Type::Paint);
    OpenGroup(0);
  }
  void ReturnToNodes() {
    Press("ButtonBack");  // closes the list of parts
    Press("ButtonBack");  // closes the list of groups
    EXPECT_EQ(view->CurrentState(), State::Nodes);
  }
  // Leaves the customisation, which saves the look.
  void Leave() {
    Press("ButtonBack");
    EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  }
  // Opens the customisation again after Leave.
  void Reopen() {
    garage->GotoViewMode(GarageCarViewData::ViewMode::Customize);
    EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Nodes; }));
  }
  void ScrollTo(int index) {  // index of a part in the bar
    Bar().ActiveScroller()->InstantFocusOnItem(index);
    world::Frames(2);  // until its button exists; only parts in view have one
  }
  // Fits the first part in the bar that the player owns and that isn't fitted yet, and returns it.
  Row<DPart> FitOwnedPart() { return Choose(Find(Ownership::Owned)); }
  // Does the same with a part that the player doesn't own, which is only a preview.
  Row<DPart> PreviewLockedPart() { return Choose(Find(Ownership::Locked)); }

  // ---- what the player sees
  bool SaysSaved() const {
    const auto texts = garage->object->All<engine::TextLabel>(engine::Scope::Descendants);
    return std::ranges::any_of(texts, [](auto& label) { return label->Text() == UICopy::FloatingText_Saved()->copy(); });
  }
  PartsBar& Bar() { return *view->object->Get<PartsBar>(engine::Scope::Descendants, engine::Inactive::Include); }
  Row<DPart> GetFitted(Type type) { return view->Vehicle()->Visuals()->GetPart(type); }
  // Returns the ids of the visible parts whose button shows this mark: the name of an object in its template, such as "New".
  std::vector<std::string> MarkedParts(const char* mark) {
    std::vector<std::string> parts;
    for (auto& button : view->object->All<PartButton>(engine::Scope::Descendants))
      if (button->object->FindDescendant(mark)->IsActive()) parts.push_back(button->Data<Row<DPart>>()->id);
    return parts;
  }
  static engine::Ref<UI::Popups::MessagePopup> OpenMessage() {  // null if there is none
    return UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
  }
  static UI::Popups::MessagePopup& NextMessage() {  // waits until a message is open
    if (!world::Await([] { return bool(OpenMessage()); })) throw std::logic_error("no message appears");
    world::Play(1);  // waits until the message can be closed
    return *OpenMessage();
  }
  std::string CurrentLook() const { return car->CarCustomiseData().Serialize(); }

  // ---- the server's answers
  // Specifies the car's saved looks. slots: how many looks the player may save.
  void AnswerWithLooks(const char* call, int slots, const std::vector<std::string>& looks) {
    Value savedLooks = Value::Map{};
    for (size_t i = 0; i < looks.size(); ++i) savedLooks.Set(std::to_string(i + 1), looks[i]);
    Answer(call, Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"slots", slots}, {"bodykitSlots", savedLooks}}}});
  }
  // Makes the server accept the car's current look when the game saves it. Call it after the last change.
  void AnswerWithCurrentParts() {
    Answer("carCosmetics", Value::Map{{"carDetails", Value::Map{{"name", "civic"}, {"display", CurrentLook()}}}});
  }

  engine::Shared<UserCarData> car;
  engine::Ref<GarageCarView> garage;
  engine::Ref<GarageCarViewCustomize> view;

 private:
  enum class Ownership { Owned, Locked };
  int Find(Ownership ownership) {  // returns an index in the bar
    const auto& parts = Bar().FilteredParts();
    for (size_t i = 0; i < parts.size(); ++i) {
      const bool isFitted = parts[i] == GetFitted(parts[i]->partType);
      const bool matches = car->IsPartOwned(parts[i]) == (ownership == Ownership::Owned);
      if (matches && !isFitted && !PartsBar::IsEmptyPart(parts[i])) return int(i);
    }
    throw std::logic_error("there is no such part");
  }
  Row<DPart> Choose(int index) {
    ScrollTo(index);
    Bar().TUTORIAL_GetActiveScrollerItem(index)->Button()->Press();
    world::Frames(4);  // until the car has the part
    return Bar().FilteredParts().at(size_t(index));
  }
};
