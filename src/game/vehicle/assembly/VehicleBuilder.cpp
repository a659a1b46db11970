#include "game/vehicle/assembly/VehicleBuilder.h"
#include "engine/storage/Resources.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "toolkit/assets/ResourceDirectory.h"

using engine::Ref, engine::SceneObject;

namespace KovraEngine::Vehicles {

static std::string TemplatePath(const VehicleDescriptor& descriptor) {
  return ResourceDirectory::vehicleTemplate + descriptor.CarData()->id;
}

// Hides the vehicle until it is complete, and tells it which parts it will have.
static void Prepare(Vehicle& vehicle, const VehicleDescriptor& descriptor, const VehicleBuildOptions& options) {
  vehicle.object->SetActive(false);
  vehicle.PrepareForBuild(options);
  vehicle.Visuals()->SetFromDescriptor(descriptor);
}

// ---- at once

// VehicleBuildTask::BuildVehicle has the same steps: keep them alike.
Ref<Vehicle> VehicleBuilder::Build(const VehicleDescriptor& descriptor, VehicleBuildOptions options) {
  if (!descriptor.CarData()) return nullptr;
  const Ref<Vehicle> vehicleTemplate = engine::Resources::Load<Vehicle>(TemplatePath(descriptor));
  if (!vehicleTemplate) return nullptr;
  const Ref<Vehicle> vehicle = vehicleTemplate->object->Copy()->Get<Vehicle>();
  Prepare(*vehicle, descriptor, options);
  vehicle->Visuals()->ApplyVisuals();
  if (options.OptimizeVisuals) vehicle->Visuals()->Optimize();
  vehicle->Startup();
  vehicle->object->SetActive(true);
  return vehicle;
}

// ---- over several frames

VehicleBuilder::Task VehicleBuilder::BuildAsync(const VehicleDescriptor& descriptor, VehicleBuildOptions options) {
  Task task = engine::MakeShared<VehicleBuildTask>(descriptor, options);
  Instance()->mTaskQueue.push_back(task);
  return task;
}

void VehicleBuilder::EachFrame() {
  std::erase_if(mRunningTasks, [](const Task& task) { return task->IsCompleted(); });
  while (!mTaskQueue.empty() && mRunningTasks.size() < MaxConcurrentTasks) {
    const Task task = mTaskQueue.front();
    mTaskQueue.pop_front();
    if (task->IsCompleted()) continue;  // cancelled while queued
    mRunningTasks.push_back(task);
    task->mRoutine = StartRoutine(task->Run(task));
  }
}

void VehicleBuilder::CancelAllBuildTasks() {
  const Ref<VehicleBuilder> builder = InstanceOrDefault();
  if (!builder) return;
  for (const Task& task : std::vector(builder->mRunningTasks)) task->Cancel();  // a copy, since listeners may start or cancel tasks
  for (const Task& task : std::exchange(builder->mTaskQueue, {})) task->Cancel();
}

engine::Routine VehicleBuilder::LoadModels(std::vector<VehicleDescriptor> descriptors) {
  using Type = DPart::ePartType;
  std::vector<engine::Shared<engine::ResourceLoad>> loads;
  for (const VehicleDescriptor& descriptor : descriptors) {
    if (!descriptor.CarData()) continue;
    loads.push_back(engine::Resources::LoadAsync<Vehicles::Vehicle>(TemplatePath(descriptor)));
    // The parts that have models. Tyres and brakes are left out, since all cars share a few small models of them.
    for (Type type : {Type::Car, Type::Front, Type::Side, Type::Rear, Type::Hood, Type::Wing, Type::Rim}) {
      const std::string path = VehicleVisuals::ModelPath(descriptor.GetPart(type), descriptor.CarData());
      if (!path.empty()) loads.push_back(engine::Resources::LoadAsync<SceneObject>(path));
    }
  }
  for (auto& load : loads) co_await load;
}

// ---- a task

// Returns the parent of cars while they are built, and until the caller takes them. It is far away from all cameras.
static Ref<SceneObject> VehicleHolder() {
  static engine::Static<Ref<SceneObject>> holder;
  if (!holder) {
    holder = SceneObject::Create("VehicleHolder");
    holder->Transform()->SetPosition(engine::Vector3(-1740));
  }
  return holder;
}

engine::Routine VehicleBuildTask::Run([[maybe_unused]] engine::Shared<VehicleBuildTask> self) {
  mState = TaskState::Running;
  co_await BuildVehicle();
  mRoutine = nullptr;  // otherwise, End would stop it
  End(mVehicle ? TaskState::Success : TaskState::Failed);
}

// Leaves mVehicle null if the car doesn't exist, or if it is destroyed from outside during the build.
engine::Routine VehicleBuildTask::BuildVehicle() {
  if (!mDescriptor.CarData()) co_return;
  auto load = engine::Resources::LoadAsync<Vehicles::Vehicle>(TemplatePath(mDescriptor));
  co_await load;
  if (!load->Result()) co_return;
  mVehicle = load->Result()->object->Copy(VehicleHolder())->Get<Vehicles::Vehicle>();
  Prepare(*mVehicle, mDescriptor, mOptions);
  const Ref<engine::RunningRoutine> applying = mVehicle->Visuals()->ApplyVisualsAsync();  // becomes null when the routine has ended
  do {
    co_await engine::NextFrame();
  } while (applying && mVehicle);
  if (!mVehicle) co_return;
  if (mOptions.OptimizeVisuals) mVehicle->Visuals()->Optimize();
  co_await mVehicle->StartupAsync();
  if (mVehicle) mVehicle->object->SetActive(true);
}

void VehicleBuildTask::End(TaskState state) {
  if (IsCompleted()) return;
  mState = state;
  if (state != TaskState::Success) {
    if (mRoutine) mRoutine->Stop();
    DestroyVehicle();
  }
  Completed(*this);
}

void VehicleBuildTask::DestroyVehicle() {
  if (mVehicle) mVehicle->object->Destroy();
  mVehicle = nullptr;
}

}  // namespace KovraEngine::Vehicles
