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

// A player who customises a civic. The workshop first shows signs on the car, called nodes, one for each type of part. A node opens
// the groups of these parts, and a group opens its parts. Both appear in the same bar.
struct Workshop : Player {
  using Type = DPart::ePartType;
  using State = GarageCarViewCustomize::State;

  engine::Shared<UserCarData> car;
  engine::Ref<GarageCarView> garage;
  engine::Ref<GarageCarViewCustomize> view;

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

  // ---- moving through the workshop
  static constexpr double transition = .5;  // s, between its views

  void Press(const char* button) {
    view->object->FindDescendant(button)->Get<KovraButton>()->Press();
    world::Play(transition);
  }
  // Presses the node of this type of part. The functions TUTORIAL_… have nothing to do with tutorials here: the game uses them to
  // point at buttons.
  void OpenParts(Type type) {
    const auto nodes = view->object->Get<GarageCustomizeNodeSelector>(engine::Scope::Descendants, engine::Inactive::Include);
    nodes->TUTORIAL_GetNode(type)->object->FindDescendant("Content")->Get<KovraButton>()->Press();
    world::Play(transition);
  }
  static constexpr int allParts = 0;   // the first group, which contains the parts of all groups
  static constexpr int someParts = 1;  // any other group
  void OpenGroup(int group) {
    Bar().TUTORIAL_GetActiveScrollerItem(group)->Button()->Press();
    world::Play(transition);
  }
  void OpenPaints() {
    OpenParts(Type::Paint);
    OpenGroup(allParts);
  }
  void ReturnToNodes() {
    Press("ButtonBack");  // closes the list of parts
    Press("ButtonBack");  // closes the list of groups
    EXPECT_EQ(view->CurrentState(), State::Nodes);
  }
  // Leaves the workshop, which saves the look.
  void Leave() {
    Press("ButtonBack");
    EXPECT_TRUE(world::Await([&] { return !view->object->IsActive(); }));
  }
  // Enters the workshop again after Leave.
  void Reopen() {
    garage->GotoViewMode(GarageCarViewData::ViewMode::Customize);
    EXPECT_TRUE(world::Await([&] { return view->CurrentState() == State::Nodes; }));
  }

  // ---- the bar of an open group
  PartsBar& Bar() { return *view->object->Get<PartsBar>(engine::Scope::Descendants, engine::Inactive::Include); }
  void ScrollTo(int index) {
    Bar().ActiveScroller()->InstantFocusOnItem(index);
    world::Frames(2);  // until its button exists; only parts in view have one
  }
  // Both functions press a part that isn't fitted yet, and return it: the first part that the player owns, or the first one that
  // the player doesn't own, which is only previewed.
  Row<DPart> FitOwnedPart() { return PressPart(Ownership::Owned); }
  Row<DPart> PreviewLockedPart() { return PressPart(Ownership::Locked); }
  // Returns the ids of the visible parts whose button shows this mark: the name of an object in its template, such as "LockIcon".
  std::vector<std::string> MarkedParts(const char* mark) {
    std::vector<std::string> parts;
    for (auto& button : view->object->All<PartButton>(engine::Scope::Descendants))
      if (button->object->FindDescendant(mark)->IsActive()) parts.push_back(button->Data<Row<DPart>>()->id);
    return parts;
  }

  // ---- the car
  Row<DPart> GetFitted(Type type) { return view->Vehicle()->Visuals()->GetPart(type); }
  std::string CurrentLook() const { return car->CarCustomiseData().Serialize(); }

  // ---- messages
  bool SaysSaved() const {
    const auto texts = garage->object->All<engine::TextLabel>(engine::Scope::Descendants);
    return std::ranges::any_of(texts, [](auto& label) { return label->Text() == UICopy::FloatingText_Saved()->copy(); });
  }
  // Waits until a message is open.
  static UI::Popups::MessagePopup& NextMessage() {
    const auto openMessage = [] {
      return UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
    };
    if (!world::Await([&] { return bool(openMessage()); })) throw std::logic_error("no message appears");
    world::Play(1);  // until the message can be closed
    return *openMessage();
  }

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

 private:
  void Open() {
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = {car->DCar()};
    settings.GarageViewData.SelectedCar = car->DCar();
    settings.GarageViewData.Mode = GarageCarViewData::ViewMode::Customize;
    garage = GarageCarPopup::Open(settings)->GarageView();
    EXPECT_TRUE(world::Await([&] { return garage->CustomizeView()->CurrentState() == State::Nodes; }));
    view = garage->CustomizeView();
    world::Play(1);  // until the nodes can be pressed
  }

  enum class Ownership { Owned, Locked };
  Row<DPart> PressPart(Ownership ownership) {
    const int index = IndexOfPart(ownership);
    ScrollTo(index);
    Bar().TUTORIAL_GetActiveScrollerItem(index)->Button()->Press();
    world::Frames(4);  // until the car has the part
    return Bar().FilteredParts().at(size_t(index));
  }
  int IndexOfPart(Ownership ownership) {
    const auto& parts = Bar().FilteredParts();
    for (size_t i = 0; i < parts.size(); ++i) {
      const bool isFitted = parts[i] == GetFitted(parts[i]->partType);
      const bool matches = car->IsPartOwned(parts[i]) == (ownership == Ownership::Owned);
      if (matches && !isFitted && !PartsBar::IsEmptyPart(parts[i])) return int(i);
    }
    throw std::logic_error("there is no such part");
  }
};
