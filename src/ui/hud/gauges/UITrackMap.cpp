/*
 * Draws a map centred on the bound car. GetPositionOnMap turns world positions into offsets from
 * that car, and the road, the car markers, the finish line and the checkpoint marker are placed
 * with it. Binding fetches the car manager and the level from the game engine and registers for
 * HUD events; unbinding stops the events and empties the road. In between, AfterFrame calls
 * UpdateMap while the race is running, as often as updateFrequency allows. Spawn and despawn
 * events add and remove car markers, whose images are reused through a pool.
 */
#include "ui/hud/gauges/UITrackMap.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "ui/hud/gauges/HUDTrackMapDistanceMarker.h"

using namespace engine;

namespace UI {

REGISTER(UITrackMap);

void UITrackMap::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(otherCarImage);
  FIELD(finishlineImage);
  OPTIONAL(playerImage);
  FIELD(line);
  OPTIONAL(CheckpointMarker);
  FIELD(zoomAmount);
  FIELD(colorOpponentNormal);
  FIELD(colorOpponentTakedownSpecial);
  FIELD(colorOpponentTakedownBoss);
  FIELD(updateFrequency);
}

void UITrackMap::AtCreation() {
  if (CheckpointMarker) mDefaultDistanceMarkerPos = CheckpointMarker->rect.AnchoredPosition();
  // Replaces whatever frequency the template has set.
  if (UserSettingsData::Quality()->levelQuality == eLevelQuality::Low) updateFrequency = UpdateFrequency::FPS_30;
}

void UITrackMap::OnBinding(Car) {
  mGameEngine = GameEngine::InstanceOrDefault();
  if (!mGameEngine) return LogError("UITrackMap::OnBinding Error: GameEngine.Instance is null");
  mCarManager = mGameEngine->CarManager();
  mLevel = mGameEngine->Level();
  const Row<DRace> race = GameEngine::currentRace;
  mCheckpointsActive = race && race->IsModeEndlessDistance();
  mCheckpointTrackpiece = nullptr;
  if (CheckpointMarker) CheckpointMarker->object->SetActive(false);
  // Cars that are already present get their markers here, later ones through the event registered
  // next.
  ResetCarMarkers();
  GameEvents::EngineHUDEventTriggered.Add<&UITrackMap::OnEngineHUDTrigger>(this);
  finishlineImage->object->SetActive(mLevel && !mLevel->IsEndless());
  // Fills the map right away, since AfterFrame does nothing until the engine is running.
  UpdateMap();
}

void UITrackMap::OnUnbinding(Car) {
  GameEvents::EngineHUDEventTriggered.Remove<&UITrackMap::OnEngineHUDTrigger>(this);
  mGameEngine = nullptr;
  mCheckpointTrackpiece = nullptr;
  line->SetPoints({});
}

void UITrackMap::OnEngineHUDTrigger(const EngineHUDEvent& event) {
  if (event.eventType == HUD_EVENT_TYPE::racerSpawned) AddCarMarker(std::any_cast<Car>(event.eventObject));
  if (event.eventType == HUD_EVENT_TYPE::racerDespawned) RemoveCarMarker(std::any_cast<Car>(event.eventObject));
}

// ---- each frame

static int FramesPerUpdate(UITrackMap::UpdateFrequency frequency) {
  switch (frequency) {
    case UITrackMap::UpdateFrequency::FPS_30: return 2;
    case UITrackMap::UpdateFrequency::FPS_15: return 3;  // despite its name, every third frame
    default: return 1;
  }
}

void UITrackMap::AfterFrame() {
  if (!HasBoundData() || !mGameEngine || mGameEngine->EngineState() != ENGINESTATE::running) return;
  ++currentFrame;
  // Only frames of a running race are counted. With FPS_30 the map is updated when the count is 2,
  // 4, 6 and so on.
  if (currentFrame % FramesPerUpdate(updateFrequency) == 0) UpdateMap();
}

void UITrackMap::UpdateMap() {
  // The functions called below use the level and the bound car without checking them again.
  if (!HasBoundData() || !mCarManager || !mLevel) return;
  UpdateRoad();
  UpdateCarMarkers();
  UpdateFinishLine();
  // The map keeps its orientation, so the player's image turns instead. World and map angles count
  // in opposite directions, hence the minus sign, as for the finish line.
  if (playerImage) playerImage->rect.SetAngle(-Data()->object->Transform()->EulerAngles().y);
  UpdateCheckpoint();
}

Vector2 UITrackMap::GetPositionOnMap(Vector3 worldPosition) const {
  if (!HasBoundData()) return Vector2(0);
  const Vector3 offset = worldPosition - Data()->object->Transform()->Position();
  // The height is dropped. With a zoomAmount of 0.5, a point 40 m along x and 100 m along z from
  // the car is placed at (20, 50).
  return Vector2(offset.x, offset.z) * zoomAmount;
}

void UITrackMap::UpdateRoad() {
  std::vector<Vector2> points;
  if (Ref<KovraEngine::AISteering> navigator = Data()->Navigator()) {
    std::vector<Ref<AISteeringNode>> nodes = navigator->GetNearbyNodesNonAlloc();
    std::erase_if(nodes, [](auto& node) { return !node || node->isAShortcut || node->isAltPath; });  // null if the road was removed
    // The line joins its points in the given order, so they have to follow the track. Nodes of
    // shortcuts and alternative paths, removed above, would make it jump between roads.
    std::ranges::sort(nodes, AISteeringNodeTrackProgressComparer());
    for (auto& node : nodes) points.push_back(GetPositionOnMap(node->Position()));
  }
  // Without a navigator there are no points, and the road disappears instead of keeping its last
  // shape.
  line->SetPoints(std::move(points));
}

void UITrackMap::UpdateFinishLine() {
  if (mLevel->IsEndless()) return;
  const Ref<Transform> finish = mLevel->GetFinishLine();
  if (!finish) return;
  finishlineImage->rect.SetAnchoredPosition(GetPositionOnMap(finish->Position()));
  finishlineImage->rect.SetAngle(-finish->EulerAngles().y);
}

// ---- other cars

void UITrackMap::ResetCarMarkers() {
  otherCarImage->object->SetActive(false);
  // OnUnbinding leaves the markers in place, so those of an earlier binding have to go before the
  // cars are added again.
  ReleaseAllMarkers();
  for (auto& car : mCarManager->GetAllCarsNonAlloc())
    if (car && car != Data()) AddCarMarker(car);
}

template <class F> void UITrackMap::RemoveMarkers(F isObsolete) {
  // The predicate also releases the image. This works because std::erase_if tests each marker
  // exactly once.
  std::erase_if(mActiveMarkerModels, [&](const CarMarkerModel& marker) {
    if (!isObsolete(marker)) return false;
    ReleaseMarkerImage(marker.image);
    return true;
  });
}

void UITrackMap::UpdateCarMarkers() {
  // Has to come first, because the loop below dereferences the car of each remaining marker.
  RemoveMarkers([](const CarMarkerModel& marker) { return !marker.car || marker.car->DidGetTakenDown; });
  for (auto& marker : mActiveMarkerModels) marker.image->rect.SetAnchoredPosition(GetPositionOnMap(PositionOf(*marker.car)));
}

Color UITrackMap::GetOpponentMarkerColor(Car car) const {
  const auto target = car->object->Get<KovraEngine::TakedownOpponentData>();
  if (target && target->TargetType == TakedownTargetType::Special) return colorOpponentTakedownSpecial;
  if (target && target->TargetType == TakedownTargetType::Boss) return colorOpponentTakedownBoss;
  return colorOpponentNormal;
}

void UITrackMap::AddCarMarker(Car car) {
  Ref<Image> image = AcquireMarkerImage();
  // Set on each use, since an image from the pool still has the colour of its previous car. The
  // colour isn't updated afterwards.
  image->SetColor(GetOpponentMarkerColor(car));
  mActiveMarkerModels.push_back({car, image});
}

void UITrackMap::RemoveCarMarker(Car car) {
  // Finds nothing if the car was taken down earlier and UpdateCarMarkers has already removed its
  // marker.
  RemoveMarkers([&](const CarMarkerModel& marker) { return marker.car == car; });
}

Ref<Image> UITrackMap::AcquireMarkerImage() {
  Ref<Image> image;
  if (mMarkerImagePool.empty()) image = otherCarImage->object->Copy(otherCarImage->object->Parent())->Get<Image>();
  else {
    image = mMarkerImagePool.back();
    mMarkerImagePool.pop_back();
  }
  // Images in the pool were deactivated on release, and new ones are copied from the hidden
  // template.
  image->object->SetActive(true);
  return image;
}

void UITrackMap::ReleaseMarkerImage(Ref<Image> image) {
  if (!image) return;
  mMarkerImagePool.push_back(image);
  image->object->SetActive(false);
}

void UITrackMap::ReleaseAllMarkers() {
  RemoveMarkers([](const CarMarkerModel&) { return true; });
}

// ---- the next checkpoint

Ref<KovraEngine::TrackPiece> UITrackMap::FindNextCheckpoint() const {
  if (!mLevel->trackManager) return nullptr;
  for (auto& piece : mLevel->trackManager->ActiveTrackPieces()) {
    const Ref<AISteeringNode> firstNode = piece && piece->DistanceCheckpoint() ? piece->firstAINode() : nullptr;
    // The first match is taken, not the nearest, so the pieces have to be listed in driving order.
    if (firstNode && firstNode->trackProgressValue > Data()->TrackProgressVal()) return piece;
  }
  return nullptr;
}

void UITrackMap::UpdateCheckpoint() {
  if (!mCheckpointsActive || !CheckpointMarker) return;
  const Ref<KovraEngine::TrackPiece> next = FindNextCheckpoint();
  // Binding and visibility change only with the checkpoint; the position below is set in every
  // update, since the player moves.
  if (next != mCheckpointTrackpiece) {
    mCheckpointTrackpiece = next;
    CheckpointMarker->Bind(next);
    CheckpointMarker->object->SetActive(bool(next));
  }
  if (next) CheckpointMarker->rect.SetAnchoredPosition(CheckpointMarkerPosition(GetPositionOnMap(next->firstAINode()->Position())));
}

// The marker of a distant checkpoint rests at the map's edge. When the checkpoint reaches the map, the marker moves onto it, and
// has arrived when the checkpoint has come a tenth of the way from the edge to the player.
Vector2 UITrackMap::CheckpointMarkerPosition(Vector2 checkpointPosition) const {
  constexpr float blendShare = .1f;
  const float edgeDistance = Magnitude(mDefaultDistanceMarkerPos);
  const float distanceFromEdge = edgeDistance - Magnitude(checkpointPosition);  // negative beyond the map
  // With the edge at 100 units, the blend is 0 for a checkpoint at 100 or beyond, (100 - 95) /
  // (0.1 * 100) = 0.5 at 95, and 1 from 90 inwards. Clamping keeps the marker at its resting place
  // while the distance is negative.
  const float blend = Clamp01(distanceFromEdge / (blendShare * edgeDistance));
  return Lerp(mDefaultDistanceMarkerPos, checkpointPosition, blend);
}

void UITrackMap::SetupInvertedPosition() {
  if (CheckpointMarker) CheckpointMarker->InvertTextContainerPosition();
}

}  // namespace UI
