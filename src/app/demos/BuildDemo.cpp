// Builds cars from their descriptions, and tests their crashes and effects: ./play --demo build
#include <imgui/imgui.h>
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/front.h"
#include "game/race/effects/FxExhaust.h"
#include "game/race/effects/FxSpark.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tools/Fields.h"
#include "tools/OrbitView.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleDescriptor;

namespace {

// Crashes a car on display, and shows its sparks and flames. Z makes sparks fly at one corner for ten seconds.
class FxTestVehicle : public Component {
 public:
  Ref<Vehicle> vehicle;

  void Trigger() {  // shatters the car, and repairs it after 3 s
    if (!vehicle) return;
    if (repair) repair->Stop();
    repair = StartRoutine(IReset());
    vehicle->TriggerCrash();
    if (const Ref<RigidBody> body = vehicle->MeshCollider ? vehicle->MeshCollider->Body() : nullptr) {
      // A light body that is pushed up beside its middle is thrown into the air and turns over.
      body->SetMass(10);  // kg
      body->AddForceAtPosition({0, 120, 0}, object->Transform()->Position() + Vector3Right * .4f, ForceMode::Impulse);
    }
  }
  void Clear() {  // repairs the car and puts it back
    if (!vehicle) return;
    vehicle->TransformBody->SetLocalPosition(Vector3(0));
    vehicle->TransformBody->SetLocalEulerAngles(Vector3(0));
    vehicle->ResetCrash();
  }
  void EachFrame() override {
    if (!Input::IsReleased(Key::Z)) return;
    if (cornerSparks) cornerSparks->Stop();
    cornerSparks = StartRoutine(SpawnCorners());
  }
  void Draw() {
    if (ImGui::Button("Shatter")) Trigger();
    ImGui::SameLine();
    if (ImGui::Button("Reset")) Clear();
    DrawNitroButtons();
    ImGui::TextUnformatted("Sparks Directions");
    for (const EnumName& corner : EnumNames<FxSpark::eDirection>::All()) {
      const auto direction = FxSpark::eDirection(corner.value);
      if (direction == FxSpark::eDirection::undefined) continue;
      if (direction != FxSpark::eDirection::corner0) ImGui::SameLine();
      if (ImGui::Button(std::string(corner.name).c_str())) Spark(direction);
    }
    ImGui::SameLine();
    if (ImGui::Button("WorldPos")) Spark(object->Transform()->Position());
  }

 private:
  // Adds buttons for flames of five strengths, from 0 to 1. Exhausts have only one strength so far, so all buttons do the same.
  void DrawNitroButtons() {
    for (const char* label : {"E 0.00", "E 0.25", "E 0.50", "E 0.75", "E 1.00"}) {
      if (ImGui::Button(label))
        for (auto& exhaust : Parts<FxExhaust>()) exhaust->PlayNitro(FxNitroStrength::Mid);
      ImGui::SameLine();
    }
    ImGui::NewLine();
  }
  template <class T> std::vector<Ref<T>> Parts() {
    return vehicle ? vehicle->object->All<T>(Scope::Descendants) : std::vector<Ref<T>>();
  }
  // Makes sparks fly from a corner of the car. place: the corner itself, or a position in the world, which selects the nearest one
  template <class Place> void Spark(Place place) {
    for (auto& spark : Parts<FxSpark>()) spark->SetAmount(place, /*p=*/1, float(Clock::time));
  }
  Routine IReset() {  // repairs the car after a moment
    co_await Seconds(3);
    Clear();
  }
  // Makes sparks fly at the front left corner for ten seconds. Uses a position, to test that FxSpark finds the nearest corner.
  Routine SpawnCorners() {
    constexpr Vector3 frontLeftCorner(-.884f, .15f, .93f);  // m, of a car at the world's origin
    const double end = Clock::time + 10;
    while (Clock::time < end) {
      Spark(frontLeftCorner);
      co_await NextFrame();
    }
  }
  Ref<RunningRoutine> repair;
  Ref<RunningRoutine> cornerSparks;
};

// Builds cars from texts or at random, side by side.
class VehicleBuilderTester : public DeveloperPanel {
 public:
  std::string descriptor =
      "Car=civic;Paint=paint_gloss_yellowbright;Front=civic_front_express;Hood=civic_hood_stock;Side=civic_side_intake;"
      "Rear=civic_rear_boxer;Wing=wing-civicVanilla;Rim=rimSolidMatteBlack";
  Ref<Camera> camera;
  Ref<FxTestVehicle> effects;
  OrbitView view;

  void AtFirstFrame() override {
    if (!descriptor.empty()) BuildVehicle(VehicleDescriptor(descriptor));
  }
  void BuildVehicle(const VehicleDescriptor& vehicle) { StartRoutine(RunBuild(vehicle)); }
  // Builds the car that was selected in the list, and shows its description in the text field.
  void BuildVehicleDropDown(VehicleDescriptor vehicle) {
    descriptor = vehicle.FixInvalidParts().Serialize();
    BuildVehicle(vehicle);
  }
  void DestroyVehicles() {
    for (auto& car : activeVehicles)
      if (car) car->object->Destroy();
    for (auto& task : buildTasks) task->Cancel();
    activeVehicles.clear();
  }
  void EachFrame() override {
    if (view.Update()) UpdateCamera();
    constexpr int middleButton = 2;
    if (Input::IsMouseHeld(middleButton)) camera->object->Transform()->LookAt(Vector3(0));  // where the first car stands
  }
  void UpdateCamera() { view.ApplyTo(*camera->object->Parent()->Transform(), *camera->object->Transform()); }

  void Draw() override {
    BeginToolWindow("Cars");
    ImGui::SetNextItemWidth(ImGui::GetFontSize() * 24);
    TextField("##look", descriptor, "Car=gtx;Paint=…");
    if (NameField("Car", pickedCar, IdsOf(Data_Cars::car())))
      BuildVehicleDropDown(*Data_Cars::car().Item(pickedCar)->GetDefaultDescriptor());
    if (ImGui::Button("Build")) BuildVehicle(VehicleDescriptor(descriptor));
    ImGui::SameLine();
    if (ImGui::Button("Random")) {
      const VehicleDescriptor random = VehicleDescriptor::Random();
      descriptor = random.Serialize();
      BuildVehicle(random);
    }
    ImGui::SameLine();
    if (ImGui::Button("Destroy all")) DestroyVehicles();
    ImGui::SameLine();
    ImGui::Checkbox("With race effects", &asInRace);  // flames, sparks and flying glass
    ImGui::Text("%zu cars, %zu being built", activeVehicles.size(), buildTasks.size());
    effects->Draw();
    if (ImGui::CollapsingHeader("Fronts")) {  // names to try in the description above
      ImGui::Text("%d fronts", int(Data_Cars::front().Length()));
      ImGui::BeginChild("fronts", ImVec2(0, ImGui::GetFontSize() * 15));
      for (const Row<Data_CarsTypes::Front> front : Data_Cars::front())
        ImGui::Text("%s, of %s", front->id.c_str(), front->car ? front->car->id.c_str() : "no car");
      ImGui::EndChild();
    }
    ImGui::End();
  }

 private:
  Routine RunBuild(VehicleDescriptor vehicle) {
    LogInfo("[VehicleBuildTester] Building: " + vehicle.Serialize());
    const VehicleBuilder::Task task =
        VehicleBuilder::BuildAsync(vehicle, {.Purpose = asInRace ? DPurpose::ePurpose::player : DPurpose::ePurpose::ui});
    buildTasks.push_back(task);
    while (!task->IsCompleted()) co_await NextFrame();
    std::erase(buildTasks, task);
    if (task->IsCancelled()) LogInfo("[VehicleBuildTester] Build cancelled");
    else if (task->IsFailed()) LogError("[VehicleBuildTester] Build failed");
    else Park(task->Vehicle());
  }
  void Park(Ref<Vehicle> car) {
    constexpr float carDistance = 3;  // m from the middle of one car to the next
    LogInfo("[VehicleBuildTester] Build successful");
    car->object->Transform()->SetPosition({float(activeVehicles.size()) * carDistance, 0, 0});
    activeVehicles.push_back(car);
    effects->vehicle = car;
  }
  std::string pickedCar;  // id of a car
  bool asInRace = true;
  std::vector<Ref<Vehicle>> activeVehicles;
  std::vector<VehicleBuilder::Task> buildTasks;
};

}  // namespace

static const Demo build(
    "build", "cars of any look, to crash and to set on fire; build:Car=gtx starts with this one", [](const std::string& choice) {
      const DemoStage stage;
      Ref<SceneObject> pivot = SceneObject::Create("pivot");
      pivot->Transform()->SetPosition({0, .6f, 0});
      stage.camera->object->SetParent(pivot, KeptPose::Local);
      stage.camera->fieldOfView = 40;
      Ref<SceneObject> tester = SceneObject::Create("tester");
      Ref<FxTestVehicle> effects = tester->Add<FxTestVehicle>();
      Ref<VehicleBuilderTester> cars = tester->Add<VehicleBuilderTester>();
      cars->camera = stage.camera;
      cars->effects = effects;
      cars->view.dragSpeed = .5f;
      cars->view.angles = {8, 150, 0};
      if (!choice.empty()) cars->descriptor = choice;
      cars->UpdateCamera();
      return PictureAfter{1};
    });
