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
  VehicleBuildTask(VehicleDescriptor descriptor, VehicleBuildOptions options)
      : mDescriptor(std::move(descriptor)), mOptions(options) {}
  ~VehicleBuildTask() override {
    if (!IsCompleted()) DestroyVehicle();
  }
  void Cancel() { End(TaskState::Cancelled); }  // no-op once the task has ended

  // ---- result
  engine::Ref<Vehicles::Vehicle> Vehicle() const { return mVehicle; }  // far away from all cameras until the caller moves it
  engine::Event<VehicleBuildTask&> Completed;                          // raised once, whatever the result is

  // ---- state
  ENUM_IN_CLASS(TaskState, Pending, Running, Success, Cancelled, Failed)
  TaskState State() const { return mState; }
  bool IsRunning() const { return mState == TaskState::Running; }
  bool IsSuccess() const { return mState == TaskState::Success; }
  bool IsCancelled() const { return mState == TaskState::Cancelled; }
  bool IsFailed() const { return mState == TaskState::Failed; }
  bool IsCompleted() const { return mState != TaskState::Pending && mState != TaskState::Running; }
  bool IsDone() const { return IsCompleted(); }  // required by co_await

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

// Builds cars from descriptors: at once (Build), or over several frames, so that the game doesn't stutter (BuildAsync).
class VehicleBuilder : public MonoSingleton<VehicleBuilder>::Default {
 public:
  // ---- at once; these functions return null if the car doesn't exist
  static engine::Ref<Vehicle> Build(
      const VehicleDescriptor& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default());
  static engine::Ref<Vehicle> Build(const std::string& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default()) {
    return Build(VehicleDescriptor(descriptor), options);
  }

  // ---- over several frames
  using Task = engine::Shared<VehicleBuildTask>;
  static constexpr size_t MaxConcurrentTasks = 2;  // further tasks wait
  static Task BuildAsync(const VehicleDescriptor& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default());
  static Task BuildAsync(const std::string& descriptor, VehicleBuildOptions options = VehicleBuildOptions::Default()) {
    return BuildAsync(VehicleDescriptor(descriptor), options);
  }
  static void CancelAllBuildTasks();

  // Loads the models of cars in the background. Call it before a race, so that Build doesn't have to wait for them.
  static engine::Routine LoadModels(std::vector<VehicleDescriptor> descriptors);

  void EachFrame() override;

 protected:
  void OnAwake() override { object->KeepAcrossScenes(); }
  void OnDestroyed() override {}

 private:
  std::deque<Task> mTaskQueue;
  std::vector<Task> mRunningTasks;
};

}  // namespace KovraEngine::Vehicles
