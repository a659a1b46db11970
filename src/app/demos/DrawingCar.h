#pragma once
#include "app/demos/DrawingCourse.h"
#include "app/demos/DrawingScenes.h"
#include "content/cars/CarMeshes.h"
#include "engine/core/Scene.h"
#include "engine/render/Material.h"

// A car of a RaceScene, with its lamps, its shadow and its skid marks.
class DrawingCar {
 public:
  // headlamps: On in the dark. movement: has to outlive the car
  DrawingCar(const MovingCar& movement, content::Lamps headlamps);
  // Moves the car to where it is at a time. time: s since the time of the picture, so usually negative
  void Update(const DrawingCourse& course, const RaceScene& scene, float time);

  const content::Car& Model() const { return model; }
  engine::Ref<engine::SceneObject> Anchor() const { return anchor; }
  engine::Ref<engine::SceneObject> Body() const { return body; }

 private:
  // ---- lamps: flares, which are visible themselves, and lights, which shine on the surroundings
  struct Flare {
    engine::Vector3 position;
    float heading;  // degrees; 0: visible from ahead, 180: from behind
    engine::Vector3 color;
    float size;  // m
  };
  void AddHeadlamps();
  void AddRearLamps(bool isDark);
  void AddFlare(const Flare& flare);
  void AddBoostTrail(engine::Vector3 position);
  std::vector<engine::Vector3> MarkersNamed(std::string_view prefix) const;

  void AddShadow();
  void AddSkidMarks();

  const MovingCar& movement;
  content::Car model;
  engine::Ref<engine::SceneObject> anchor;  // on the road, in its direction
  engine::Ref<engine::SceneObject> body;    // child of the anchor, with the car's own height and rotation
  engine::Owned<engine::Mesh> mesh;
  engine::Owned<engine::Material> flareMaterial;
  engine::Owned<engine::Material> trailMaterial;
  engine::Owned<engine::Material> skidMarkMaterial;
};
