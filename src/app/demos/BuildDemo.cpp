// Builds cars from their descriptions, and tests their crashes and effects: ./play --demo build
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "app/demos/FxTestVehicle.h"
#include "engine/core/Core.h"
#include "engine/input/Input.h"
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Camera.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/cars/front.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "tools/Fields.h"
#include "tools/OrbitView.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle, KovraEngine::Vehicles::VehicleBuilder, KovraEngine::Vehicles::VehicleDescriptor;

namespace {

// Builds cars from texts or at random, side by side. The buttons for the crash and the effects apply to the last car.
class VehicleBuilderTester : public DeveloperPanel {
 public:
  std::string descriptor =
      "Car=civic;Paint=paint_gloss_yellowbright;Front=civic_front_express;Hood=civic_hood_stock;Side=civic_side_intake;"
      "Rear=civic_rear_boxer;Wing=wing-civicVanilla;Rim=rimSolidMatteBlack";
  Ref<Camera> camera;  // child of the pivot about which it turns
  Ref<FxTestVehicle> effects;

  void AtFirstFrame() override {
    view.angles = {8, 150, 0};
    view.dragSpeed = .5f;
    UpdateCamera();
    BuildVehicle(VehicleDescriptor(descriptor));
  }
  void EachFrame() override {
    if (view.Update()) UpdateCamera();
    constexpr int middleButton = 2;
    if (Input::IsMouseHeld(middleButton)) camera->object->Transform()->LookAt(Vector3(0));  // where the first car stands
  }
  void Draw() override {
    BeginToolWindow("Cars");
    DrawChoice();
    ImGui::Text("%zu cars, %zu being built", activeVehicles.size(), buildTasks.size());
    effects->Draw();
    DrawFronts();
    ImGui::End();
  }

 private:
  // ---- the window
  void DrawChoice() {
    ImGui::SetNextItemWidth(ImGui::GetFontSize() * 24);
    TextField("##look", descriptor, "Car=gtx;Paint=…");
    if (NameField("Car", pickedCar, IdsOf(Data_Cars::car())))
      BuildVehicleDropDown(*Data_Cars::car().Item(pickedCar)->GetDefaultDescriptor());
    if (ImGui::Button("Build")) BuildVehicle(VehicleDescriptor(descriptor));
    ImGui::SameLine();
    if (ImGui::Button("Random")) BuildVehicleDropDown(VehicleDescriptor::Random());
    ImGui::SameLine();
    if (ImGui::Button("Destroy all")) DestroyVehicles();
    ImGui::SameLine();
    ImGui::Checkbox("With race effects", &hasRaceEffects);
  }
  // Lists the names of all fronts, to try them in the description.
  static void DrawFronts() {
    if (!ImGui::CollapsingHeader("Fronts")) return;
    ImGui::Text("%d fronts", int(Data_Cars::front().Length()));
    ImGui::BeginChild("fronts", ImVec2(0, ImGui::GetFontSize() * 15));
    for (const Row<Data_CarsTypes::Front> front : Data_Cars::front())
      ImGui::Text("%s, of %s", front->id.c_str(), front->car ? front->car->id.c_str() : "no car");
    ImGui::EndChild();
  }

  // ---- the cars
  // Builds a car that wasn't typed, and shows its description in the text field.
  void BuildVehicleDropDown(VehicleDescriptor vehicle) {
    descriptor = vehicle.FixInvalidParts().Serialize();
    BuildVehicle(vehicle);
  }
  void BuildVehicle(const VehicleDescriptor& vehicle) { StartRoutine(RunBuild(vehicle)); }
  Routine RunBuild(VehicleDescriptor vehicle) {
    LogInfo("[VehicleBuildTester] Building: " + vehicle.Serialize());
    const auto purpose = hasRaceEffects ? DPurpose::ePurpose::player : DPurpose::ePurpose::ui;
    const VehicleBuilder::Task task = VehicleBuilder::BuildAsync(vehicle, {.Purpose = purpose});
    buildTasks.push_back(task);
    while (!task->IsCompleted()) co_await NextFrame();
    std::erase(buildTasks, task);
    if (task->IsCancelled()) LogInfo("[VehicleBuildTester] Build cancelled");
    else if (task->IsFailed()) LogError("[VehicleBuildTester] Build failed");
    else AddToRow(task->Vehicle());
  }
  void AddToRow(Ref<Vehicle> car) {
    constexpr float carDistance = 3;  // m from the middle of one car to the next
    LogInfo("[VehicleBuildTester] Build successful");
    car->object->Transform()->SetPosition({float(activeVehicles.size()) * carDistance, 0, 0});
    activeVehicles.push_back(car);
    effects->vehicle = car;
  }
  void DestroyVehicles() {
    for (auto& car : activeVehicles)
      if (car) car->object->Destroy();
    for (auto& task : buildTasks) task->Cancel();
    activeVehicles.clear();
  }

  void UpdateCamera() { view.ApplyTo(*camera->object->Parent()->Transform(), *camera->object->Transform()); }

  std::string pickedCar;       // id of the car in the list
  bool hasRaceEffects = true;  // flames, sparks and flying glass
  std::vector<Ref<Vehicle>> activeVehicles;
  std::vector<VehicleBuilder::Task> buildTasks;
  OrbitView view;
};

PictureAfter Begin(const std::string& description) {
  const DemoStage stage;
  const Ref<SceneObject> pivot = SceneObject::Create("pivot");
  pivot->Transform()->SetPosition({0, .6f, 0});  // the middle of the first car
  stage.camera->object->SetParent(pivot, KeptPose::Local);
  stage.camera->fieldOfView = 40;

  const Ref<SceneObject> tester = SceneObject::Create("tester");
  const Ref<FxTestVehicle> effects = tester->Add<FxTestVehicle>();
  const Ref<VehicleBuilderTester> cars = tester->Add<VehicleBuilderTester>();
  cars->camera = stage.camera;
  cars->effects = effects;
  if (!description.empty()) cars->descriptor = description;
  return PictureAfter{1};
}

const Demo demo("build", "cars of any look, to crash and to set on fire; build:Car=gtx starts with this one", &Begin);

}  // namespace
