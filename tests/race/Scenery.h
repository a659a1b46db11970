#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>
#include "content/tracks/PieceTemplates.h"
#include "core/extensions/TextExtensions.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

// The drawn scenery beside the roads. It has no colliders, so neither cars nor cameras detect it.
class Scenery {
 public:
  struct Hit {
    float fraction = 2;   // of the path; above 1 if there is no hit
    bool isFront = true;  // false if the face is seen from behind, and so is invisible
  };
  // Returns the first hit on the path between two points.
  static Hit FirstHit(engine::Vector3 from, engine::Vector3 to) {
    Hit nearest;
    for (const auto& piece : GameEngine::Instance()->Level()->trackManager->ActiveTrackPieces()) {
      const engine::Transform& transform = *piece->object->Transform();
      const engine::Vector3 start = transform.InverseTransformPoint(from), path = transform.InverseTransformPoint(to) - start;
      const Model& model = ModelOf(piece->object->name);
      if (std::max(start.z, start.z + path.z) < -30 || std::min(start.z, start.z + path.z) > model.piece.exit.z + 30) continue;
      model.Intersect(start, path, nearest);
    }
    return nearest;
  }
  static float HitFraction(engine::Vector3 from, engine::Vector3 to) { return FirstHit(from, to).fraction; }

 private:
  struct Model {
    static constexpr float cellSize = 8;  // m
    content::Piece piece;
    std::unordered_map<int, std::vector<std::array<engine::Vector3, 3>>> faces;  // by the cells of the ground plan that they touch

    static int CellOf(float coordinate) { return int(std::floor(coordinate / cellSize)); }
    static int Key(int x, int z) { return x * 65536 + z; }
    explicit Model(content::Piece newPiece) : piece(std::move(newPiece)) {
      for (const engine::Mesh* mesh : {piece.scenery.get(), piece.land.get(), piece.road.get()})
        for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
          // Posts and trunks become thin near the camera (see surface.vert), so they hide nothing.
          const bool thinsOut = mesh == piece.scenery.get() && mesh->vertices[mesh->triangles[i]].detail.w < -.5f;
          if (thinsOut) continue;

          const auto corner = [&](size_t n) { return mesh->vertices[mesh->triangles[i + n]].position; };
          const std::array face{corner(0), corner(1), corner(2)};
          const auto [x0, x1] = std::minmax({face[0].x, face[1].x, face[2].x});
          const auto [z0, z1] = std::minmax({face[0].z, face[1].z, face[2].z});
          for (int x = CellOf(x0); x <= CellOf(x1); ++x)
            for (int z = CellOf(z0); z <= CellOf(z1); ++z) faces[Key(x, z)].push_back(face);
        }
    }

    void Intersect(engine::Vector3 start, engine::Vector3 path, Hit& nearest) const {
      const auto [z0, z1] = std::minmax({start.z, start.z + path.z});
      const bool isParallelToX = std::abs(path.z) < .001f;
      const auto xAt = [&](float z) { return start.x + path.x * engine::Clamp01((z - start.z) / path.z); };
      for (int z = CellOf(z0); z <= CellOf(z1); ++z) {
        // The path crosses this row of cells from a to b.
        const float a = isParallelToX ? start.x : xAt(float(z) * cellSize);
        const float b = isParallelToX ? start.x + path.x : xAt(float(z + 1) * cellSize);
        for (int x = CellOf(std::min(a, b)); x <= CellOf(std::max(a, b)); ++x)
          if (const auto found = faces.find(Key(x, z)); found != faces.end())
            for (const auto& face : found->second) Intersect(face, start, path, nearest);
      }
    }
    // The Möller–Trumbore algorithm: x and y are the coordinates of the hit within the triangle, along its edges u and v.
    static void Intersect(const std::array<engine::Vector3, 3>& face, engine::Vector3 start, engine::Vector3 path, Hit& nearest) {
      const engine::Vector3 u = face[1] - face[0], v = face[2] - face[0], p = engine::Cross(path, v);
      const float determinant = engine::Dot(u, p);
      if (std::abs(determinant) < 1e-7f) return;
      const engine::Vector3 offset = start - face[0], q = engine::Cross(offset, u);
      const float x = engine::Dot(offset, p) / determinant;
      const float y = engine::Dot(path, q) / determinant;
      const float fraction = engine::Dot(v, q) / determinant;  // of the path
      const bool isWithinFace = x >= 0 && y >= 0 && x + y <= 1;
      if (isWithinFace && fraction > 0 && fraction < nearest.fraction) nearest = {fraction, determinant > 0};
    }
  };

  // The models are created again, since the game frees its meshes after drawing them.
  static const Model& ModelOf(std::string name) {
    static std::map<std::string, Model> models;
    name = name.substr(0, name.find('('));
    const auto found = models.find(name);
    return found != models.end() ? found->second : models.emplace(name, Make(name)).first->second;
  }
  static content::Piece Make(const std::string& name) {
    const std::vector<std::string> parts = Norv::Extensions::Split(name, '_');
    if (parts.at(1) == "transition")
      return content::MakeTransition(
          content::AreaOf(parts.at(2), parts.at(3))->area, content::AreaOf(parts[2], parts.at(4))->area, 1);
    content::Shape shape = content::Shape::Straight;
    uint32_t seed = 0;
    for (int i = 0; i < int(content::Shape::Count); ++i)
      if (parts.size() == 5 && parts[3] == content::NameOf(content::Shape(i))) {
        shape = content::Shape(i);
        seed = uint32_t(parts[4][0] - 'A') + 1;
      }
    return content::MakePiece(content::AreaOf(parts.at(1), parts.at(2))->area, shape, seed);
  }
};
