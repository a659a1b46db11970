#pragma once
#include <deque>
#include <string>
#include <utility>
#include <vector>
#include "core/MonoSingleton.h"
#include "engine/core/Event.h"
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/assembly/VehicleDescriptor.h"

namespace KovraEngine::Vehicles {

class VehicleBuilder;

// A car that is being built over several frames. Routines can wait for it: co_await task. After success, the car belongs to the
// caller. If the task fails, is cancelled or is released before its end, it destroys the car.
class VehicleBuildTask : public engine::Object {
 public:
  ENUM_IN_CLASS(TaskState, Pending, Running, Success, Cancelled, Failed)

  VehicleBuildTask(VehicleDescriptor descriptor, VehicleBuildOptions options)
      : mDescriptor(std::move(descriptor)), mOptions(options) {}
  ~VehicleBuildTask() override {
    if (!IsCompleted()) DestroyVehicle();
  }
  engine::Ref<Vehicles::Vehicle> Vehicle() const { return mVehicle; }  // far away from the scene until the caller moves it
  TaskState State() const { return mState; }
  bool IsRunning() const { return mState == TaskState::Running; }
  bool IsSuccess() const { return mState == TaskState::Success; }
  bool IsCancelled() const { return mState == TaskState::Cancelled; }
  bool IsFailed() const { return mState == TaskState::Failed; }
  bool IsCompleted() const { return mState > TaskState::Running; }  // successfully or not; TaskState lists the final states last
  bool IsDone() const { return IsCompleted(); }                     // lets co_await wait for the task
  void Cancel() { End(TaskState::Cancelled); }
  engine::Event<VehicleBuildTask&> Completed;  // raised once

 private:
  friend class VehicleBuilder;
  engine::Routine Run(engine::Shared<VehicleBuildTask> self);  // self: keeps the task alive while it runs
  engine::Routine BuildVehicle();
  void End(TaskState state);
  void DestroyVehicle();

  VehicleDescriptor mDescriptor;
  VehicleBuildOptions mOptions;
  engine::Ref<Vehicles::Vehicle> mVehicle;
  engine::Ref<engine::RunningRoutine> mRoutine;
  TaskState mState = TaskState::Pending;
};

// Builds cars from descriptors: at once (Build), or over several frames, so that the game doesn't stutter (BuildAsync). At most two
// tasks run at a time.
class VehicleBuilder : public MonoSingleton<VehicleBuilder>::Default {
 public:
  static constexpr size_t MaxConcurrentTasks = 2;
  using Task = engine::Shared<VehicleBuildTask>;

  // Returns null if the car doesn't exist.
  static engine::Ref<Vehicle> Build(
      const VehicleDescriptor& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default());
  static engine::Ref<Vehicle> Build(const std::string& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default()) {
    return Build(VehicleDescriptor(descriptor), options);
  }
  static Task BuildAsync(const VehicleDescriptor& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default());
  static Task BuildAsync(const std::string& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default()) {
    return BuildAsync(VehicleDescriptor(descriptor), options);
  }
  // Loads the models of cars in the background. Call it before a race, so that Build doesn't have to wait for them.
  static engine::Routine LoadModels(std::vector<VehicleDescriptor> descriptors);
  static void CancelAllBuildTasks();

  void EachFrame() override;

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  std::deque<Task> mTaskQueue;
  std::vector<Task> mRunningTasks;
};

}  // namespace KovraEngine::Vehicles
