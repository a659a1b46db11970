// Rewards, which can be shown repeatedly: ./play --demo cases, --demo reveal and --demo cards
#include <imgui/imgui.h>
#include "app/demos/Demo.h"
#include "app/demos/DemoInterface.h"
#include "engine/core/Core.h"
#include "engine/core/Split.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/interface/Template.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/Manufacturers.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CaseNames.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tools/Fields.h"
#include "tools/tester/SearchUtil.h"
#include "ui/cases/CaseAnimation.h"
#include "ui/garage/CarRevealManager.h"
#include "ui/results/RewardCards.h"
#include "ui/unreleased/CaseMouseOrbit.h"

using namespace engine;
using KovraEngine::SearchUtil, KovraEngine::Vehicles::VehicleDescriptor, UI::Garage::CarRevealManager;

namespace {

// Draws a search field, and a button for each row of the sheet whose id contains its text.
template <class Rows, class Callback> void DrawButtons(const Rows& rows, std::string& search, Callback onClick) {
  TextField("Search", search);
  ImGui::BeginChild("rows", ImVec2(ImGui::GetFontSize() * 16, ImGui::GetFontSize() * 24));
  for (const auto& row : rows)
    if (SearchUtil::StringContains(row->id, search) && ImGui::Button(row->id.c_str())) onClick(row);
  ImGui::EndChild();
}

// ---- cases

// A window to open any case.
class CaseTester : public DeveloperPanel {
 public:
  // Set before the first frame
  Ref<CaseAnimation> caseAnimation;
  Ref<RawImage> caseImage;  // shows the picture of caseAnimation

  void StartAnimation(Row<DCaseName> name) {
    shownCase.caseName = name;
    caseAnimation->Reset();
    caseAnimation->SetCase(shownCase);
    caseAnimation->OpenCase();
  }
  void EachFrame() override {
    caseAnimation->ShowIn(caseImage);
    if (ImGui::GetIO().WantTextInput) return;  // the player is typing in the search field, so keys aren't shortcuts
    if (Input::IsPressed(Key::R)) caseAnimation->Reset();
    if (Input::IsPressed(Key::S)) {
      caseAnimation->Reset();
      caseAnimation->ShowImmediately();
    }
    if (Input::IsPressed(Key::P)) StartRoutine(PulseCase());
  }
  void Draw() override {
    BeginToolWindow("Cases");
    ImGui::TextUnformatted("R: hide    S: show closed    P: pulse    Drag: rotate");
    DrawButtons(Data_Common::CaseNames(), search, [this](Row<DCaseName> name) { StartAnimation(name); });
    ImGui::End();
  }

 private:
  Routine PulseCase() {
    for (int i = 0; i < 5; ++i) {
      Tween::PunchScale(&caseImage->rect, Vector3(.1f), .35f, {.vibrato = 0, .elasticity = .1f});
      co_await Seconds(.2f);
    }
  }
  DCase shownCase;  // only its name is set, which decides what the case looks like
  std::string search;
};

PictureAfter ShowCases(const std::string& choice) {
  const Row<DCaseName> first = choice.empty() ? Data_Common::CaseNames().Item(0) : Data_Common::CaseNames().Item(choice);
  if (!first) throw std::invalid_argument("unknown case: " + choice);

  const Ref<SceneObject> picture = SceneObject::Create("Case", MakeInterface());
  RectOf(*picture).Stretch();
  const Ref<CaseTester> tester = SceneObject::Create("tester")->Add<CaseTester>();
  tester->caseImage = picture->Add<RawImage>();
  tester->caseAnimation = CaseAnimation::Create();
  tester->caseAnimation->CaseTransform()->object->Add<CaseMouseOrbit>();
  tester->StartAnimation(first);
  return PictureAfter{3};
}
const Demo cases("cases", "any case, to open; cases:Epic starts with this one", &ShowCases);

// ---- the reveal of a new car

// A window to play the reveal of any car. A click beside the window skips to the end.
class CarRevealTester : public DeveloperPanel {
 public:
  // Set before the first frame
  Ref<CarRevealManager> revealManager;
  VehicleDescriptor descriptor;  // the first car

  void PlayReveal() {
    revealManager->SetCar(descriptor);
    revealManager->StartReveal(descriptor.CarData()->IsHeroUnlocked());
  }
  void AtFirstFrame() override { PlayReveal(); }
  void EachFrame() override {
    if (Input::IsMousePressed() && !ImGui::GetIO().WantCaptureMouse) revealManager->SkipToEnd();
  }
  void Draw() override {
    BeginToolWindow("Cars");
    DrawButtons(DCar::AllCars(), search, [this](Row<DCar> car) {
      descriptor = *car->GetDefaultDescriptor();
      PlayReveal();
    });
    ImGui::End();
  }

 private:
  std::string search;
};

PictureAfter ShowReveal(const std::string& choice) {
  const std::vector<std::string> parts = Split(choice, ':');  // the car, and the number of its look
  const std::string carId = parts[0].empty() ? "skylineR34" : parts[0];
  const Row<DCar> car = Data_Cars::car().Item(carId);
  if (!car) throw std::invalid_argument("unknown car: " + carId);
  int look = 0;
  if (parts.size() > 1 && !ReadNumber(parts[1], look)) throw std::invalid_argument("invalid number of a look: " + parts[1]);

  const Ref<CarRevealTester> tester = SceneObject::Create("tester")->Add<CarRevealTester>();
  tester->revealManager = Resources::Load<SceneObject>("GarageEnviros/CarRevealEnvironment")->Copy()->Get<CarRevealManager>();
  tester->descriptor = VehicleDescriptor(car->GetPresetSerializedDescriptor(look));
  return PictureAfter{3};
}
const Demo reveal(
    "reveal", "the reveal of a new car; reveal:gtx starts with this one, reveal:civic:2 with another look", &ShowReveal);

// ---- the cards of cars

// Returns whether players can own the car without winning it in an event. Cars without a brand are traffic and targets.
bool IsOrdinary(const DCar& car) {
  return !car.IsHeroUnlocked() && !car.IsSpecialEventUnlocked() && car.manufacturer != Data_Cars::Manufacturers().UNBRANDED();
}

// Adds a card to a page that is filled from left to right and from top to bottom.
void AddCard(Ref<SceneObject> page, Row<DCar> car, int index) {
  constexpr int columns = 9;
  constexpr float width = 380, height = 490;  // size of a card with the gaps beside and below it
  constexpr float margin = 20;                // to the left of the first card, and above it
  const int column = index % columns, row = index / columns;
  const Vector2 position(margin + width * float(column), -margin - height * float(row));

  const Ref<UI::RewardCardView2D> card = Templates::Make("widgets/reward-card", page)->Get<UI::RewardCardView2D>();
  card->Bind(Row<DRewardable>(car));
  card->ShowNamePlate(false);
  RectTransform& rect = RectOf(*card->object);
  rect.SetPlace({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {0, 1}, .position = position, .size = rect.Size()});
}

PictureAfter ShowCards(const std::string&) {
  constexpr float scale = .35f;  // so that all cards fit on a landscape screen
  const Ref<SceneObject> page = SceneObject::Create("Cards", MakeInterface());
  RectOf(*page).SetPlace({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {0, 1}, .size = {0, 0}});
  page->Transform()->SetLocalScale(Vector3(scale));
  int count = 0;
  for (const Row<DCar> car : Data_Cars::car())
    if (IsOrdinary(*car)) AddCard(page, car, count++);
  return PictureAfter{2};
}
const Demo cards("cards", "the cards of all cars that aren't won in events", &ShowCards);

}  // namespace
