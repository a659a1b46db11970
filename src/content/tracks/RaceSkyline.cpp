// The skylines of races, "Track/Skyline/" and the number of an area.
#include "content/tracks/Skyline.h"
#include "engine/storage/ResourceMaker.h"

namespace content {

// Makes a skyline that is closer to the camera: within the range of a race's camera, but still behind the track.
static Owned<Mesh> MakeRaceSkyline(const std::string& path) {
  constexpr float nearest = 720, furthest = 960;  // m
  Owned<Mesh> mesh = MakeSkyline(Area(std::stoi(BaseName(path))));
  for (Vertex& vertex : mesh->vertices) {
    const float distance = std::max(Magnitude(Vector2(vertex.position.x, vertex.position.z)), 1.f);
    vertex.position *= Lerp(nearest, furthest, InverseLerp(nearestSkyline, furthestSkyline, distance)) / distance;
  }
  mesh->Changed();
  return mesh;
}
static const ResourceMaker raceSkylines("Track/Skyline/*", &MakeRaceSkyline, ResourceSource::OnAnyThread);

}  // namespace content
