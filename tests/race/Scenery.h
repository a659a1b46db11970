#pragma once
#include "content/tracks/PieceTemplates.h"
#include "core/extensions/TextExtensions.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

// The drawn scenery beside the roads. It has no colliders, so neither cars nor cameras detect it.
class Scenery {
 public:
  struct Hit {
    float share = 2;      // share of the way, 0 to 1; above 1 if there is no hit
    bool isFront = true;  // false if the face is seen from behind, and so is invisible
  };
  // Returns the first hit on the way between two places.
  static Hit First(engine::Vector3 from, engine::Vector3 to) {
    Hit first;
    for (const auto& piece : GameEngine::Instance()->Level()->trackManager->ActiveTrackPieces()) {
      const engine::Transform& at = *piece->object->Transform();
      const engine::Vector3 a = at.InverseTransformPoint(from), way = at.InverseTransformPoint(to) - a;
      const Model& model = ModelOf(piece->object->name);
      if (std::max(a.z, a.z + way.z) < -30 || std::min(a.z, a.z + way.z) > model.piece.exit.z + 30) continue;
      model.Meet(a, way, first);
    }
    return first;
  }
  static float Hides(engine::Vector3 from, engine::Vector3 to) { return First(from, to).share; }

 private:
  struct Model {
    static constexpr float cell = 8;  // m
    content::Piece piece;
    std::unordered_map<int, std::vector<std::array<engine::Vector3, 3>>> faces;  // by the cells of the ground plan that they touch

    static int Cell(float at) { return int(std::floor(at / cell)); }
    static int Key(int x, int z) { return x * 65536 + z; }
    explicit Model(content::Piece made) : piece(std::move(made)) {
      for (const engine::Mesh* mesh : {piece.scenery.get(), piece.land.get(), piece.road.get()})
        for (size_t i = 0; i + 2 < mesh->triangles.size(); i += 3) {
          if (mesh->vertices[mesh->triangles[i]].detail.w < -.5f && mesh == piece.scenery.get()) continue;
          const auto corner = [&](size_t n) { return mesh->vertices[mesh->triangles[i + n]].position; };
          const std::array face{corner(0), corner(1), corner(2)};
          const auto [x0, x1] = std::minmax({face[0].x, face[1].x, face[2].x});
          const auto [z0, z1] = std::minmax({face[0].z, face[1].z, face[2].z});
          for (int x = Cell(x0); x <= Cell(x1); ++x)
            for (int z = Cell(z0); z <= Cell(z1); ++z) faces[Key(x, z)].push_back(face);
        }
    }

    void Meet(engine::Vector3 from, engine::Vector3 way, Hit& first) const {
      const auto [z0, z1] = std::minmax({from.z, from.z + way.z});
      for (int z = Cell(z0); z <= Cell(z1); ++z) {
        const auto xAt = [&](float border) {
          const float share = std::abs(way.z) < .001f ? 0 : engine::Clamp01((border - from.z) / way.z);
          return from.x + way.x * share;
        };
        const bool isAcross = std::abs(way.z) < .001f;
        const float a = isAcross ? from.x : xAt(float(z) * cell), b = isAcross ? from.x + way.x : xAt(float(z + 1) * cell);
        for (int x = Cell(std::min(a, b)); x <= Cell(std::max(a, b)); ++x)
          if (const auto found = faces.find(Key(x, z)); found != faces.end())
            for (const auto& face : found->second) Meet(face, from, way, first);
      }
    }
    static void Meet(const std::array<engine::Vector3, 3>& face, engine::Vector3 from, engine::Vector3 way, Hit& first) {
      const engine::Vector3 u = face[1] - face[0], v = face[2] - face[0], p = engine::Cross(way, v);
      const float turn = engine::Dot(u, p);
      if (std::abs(turn) < 1e-7f) return;
      const engine::Vector3 t = from - face[0], q = engine::Cross(t, u);
      const float x = engine::Dot(t, p) / turn, y = engine::Dot(way, q) / turn, at = engine::Dot(v, q) / turn;
      if (x >= 0 && y >= 0 && x + y <= 1 && at > 0 && at < first.share) first = {at, turn > 0};
    }
  };

  // The models are created again, since the game frees its meshes after drawing them.
  static const Model& ModelOf(std::string name) {
    static std::map<std::string, Model> all;
    name = name.substr(0, name.find('('));
    const auto found = all.find(name);
    return found != all.end() ? found->second : all.emplace(name, Make(name)).first->second;
  }
  static content::Piece Make(const std::string& name) {
    const std::vector<std::string> words = Norv::Extensions::Split(name, '_');
    if (words.at(1) == "transition")
      return content::MakeTransition(
          content::AreaOf(words.at(2), words.at(3))->area, content::AreaOf(words[2], words.at(4))->area, 1);
    content::Shape shape = content::Shape::Straight;
    uint32_t seed = 0;
    for (int i = 0; i < int(content::Shape::Count); ++i)
      if (words.size() == 5 && words[3] == content::NameOf(content::Shape(i))) {
        shape = content::Shape(i);
        seed = uint32_t(words[4][0] - 'A') + 1;
      }
    return content::MakePiece(content::AreaOf(words.at(1), words.at(2))->area, shape, seed);
  }
};
