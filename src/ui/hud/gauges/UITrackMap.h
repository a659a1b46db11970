#pragma once
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/race/session/GameEvents.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class CarManager;
class GameEngine;
class LevelController;
namespace KovraEngine {
class DriftCar;
class TrackPiece;
}  // namespace KovraEngine

namespace UI {

class HUDTrackMapDistanceMarker;

// A map of the road around the player's car, with the other cars, the finish and the next checkpoint. It doesn't rotate with the
// car.
class UITrackMap : public DataBinderBehaviour<engine::Ref<KovraEngine::DriftCar>> {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  // When the map is updated: FPS_MAX and FPS_60 in each frame, FPS_30 in every second, FPS_15 (despite its name) in every third
  ENUM_IN_CLASS(UpdateFrequency, FPS_MAX, FPS_60, FPS_30, FPS_15)

  void UpdateMap();
  engine::Vector2 GetPositionOnMap(engine::Vector3 worldPosition) const;  // units from the player
  void SetupInvertedPosition();  // moves texts to the left, for a map at the right edge of the screen

  void AtCreation() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(Car car) override;
  void OnUnbinding(Car car) override;

 private:
  struct CarMarkerModel {  // the marker of another car
    Car car;
    engine::Ref<engine::Image> image;
  };
  void OnEngineHUDTrigger(const EngineHUDEvent& event);
  void UpdateRoad();
  void UpdateFinishLine();

  // ---- other cars
  void ResetCarMarkers();
  void AddCarMarker(Car car);
  void RemoveCarMarker(Car car);
  void ReleaseAllMarkers();
  template <class F> void RemoveMarkers(F isObsolete);
  void UpdateCarMarkers();
  engine::Color GetOpponentMarkerColor(Car car) const;
  engine::Ref<engine::Image> AcquireMarkerImage();
  void ReleaseMarkerImage(engine::Ref<engine::Image> image);

  // ---- the next checkpoint
  engine::Ref<KovraEngine::TrackPiece> FindNextCheckpoint() const;
  void UpdateCheckpoint();
  engine::Vector2 CheckpointMarkerPosition(engine::Vector2 checkpointPosition) const;  // units from the player

  std::vector<engine::Ref<engine::Image>> mMarkerImagePool;
  std::vector<CarMarkerModel> mActiveMarkerModels;
  engine::Ref<CarManager> mCarManager;
  engine::Ref<LevelController> mLevel;
  engine::Ref<GameEngine> mGameEngine;
  engine::Ref<KovraEngine::TrackPiece> mCheckpointTrackpiece;
  engine::Vector2 mDefaultDistanceMarkerPos{0};  // place at the map's edge where the marker of a distant checkpoint rests
  bool mCheckpointsActive = false;               // the map shows the next checkpoint; only in endless races for distance
  int currentFrame = 0;

  engine::Ref<engine::Image> otherCarImage;  // template for the markers of other cars
  engine::Ref<engine::Image> finishlineImage;
  engine::Ref<engine::Image> playerImage;
  engine::Ref<engine::Polyline> line;
  engine::Ref<HUDTrackMapDistanceMarker> CheckpointMarker;
  float zoomAmount = .5f;  // scale of the map: units per metre
  engine::Color colorOpponentNormal;
  engine::Color colorOpponentTakedownSpecial;
  engine::Color colorOpponentTakedownBoss;
  UpdateFrequency updateFrequency = UpdateFrequency::FPS_MAX;
};

}  // namespace UI
