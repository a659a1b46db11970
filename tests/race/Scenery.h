#pragma once
#include "content/tracks/Pieces.h"
#include "core/extensions/TextExtensions.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"

// What stands beside the roads, as it is drawn: nothing that cars or cameras could feel.
class Scenery {
 public:
  // The share of the way, 0 to 1, at which something hides one place from another; above 1: nothing does.
  static float Hides(engine::Vector3 from, engine::Vector3 to) {
    float first = 2;
    for (const auto& piece : GameEngine::Instance()->Level()->trackManager->ActiveTrackPieces()) {
      const engine::Transform& at = *piece->object->Transform();
      const engine::Vector3 a = at.InverseTransformPoint(from), way = at.InverseTransformPoint(to) - a;
      const content::Piece& made = ModelOf(piece->object->name);
      if (std::max(a.z, a.z + way.z) < -30 || std::min(a.z, a.z + way.z) > made.exit.z + 30) continue;
      for (const engine::Mesh* mesh : {made.scenery.get(), made.land.get()}) first = std::min(first, Hit(*mesh, a, way));
    }
    return first;
  }

 private:
  static float Hit(const engine::Mesh& mesh, engine::Vector3 from, engine::Vector3 way) {
    float first = 2;
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
      const engine::Vector3 a = mesh.vertices[mesh.triangles[i]].position, u = mesh.vertices[mesh.triangles[i + 1]].position - a,
                            v = mesh.vertices[mesh.triangles[i + 2]].position - a, p = engine::Cross(way, v);
      const float turn = engine::Dot(u, p);
      if (std::abs(turn) < 1e-7f) continue;
      const engine::Vector3 t = from - a, q = engine::Cross(t, u);
      const float x = engine::Dot(t, p) / turn, y = engine::Dot(way, q) / turn, at = engine::Dot(v, q) / turn;
      if (x >= 0 && y >= 0 && x + y <= 1 && at > 0) first = std::min(first, at);
    }
    return first;
  }

  // Made anew, since the game gives its shapes back once they are drawn.
  static const content::Piece& ModelOf(std::string name) {
    static std::map<std::string, content::Piece> all;
    name = name.substr(0, name.find('('));
    if (const auto found = all.find(name); found != all.end()) return found->second;
    const std::vector<std::string> words = Norv::Extensions::Split(name, '_');
    if (words.at(1) == "transition")
      return all[name] = content::MakeTransition(
                 content::AreaOf(words.at(2), words.at(3))->area, content::AreaOf(words[2], words.at(4))->area, 1);
    content::Shape shape = content::Shape::Straight;
    uint32_t seed = 0;
    for (int i = 0; i < int(content::Shape::Count); ++i)
      if (words.size() == 5 && words[3] == content::NameOf(content::Shape(i))) {
        shape = content::Shape(i);
        seed = uint32_t(words[4][0] - 'A') + 1;
      }
    return all[name] = content::MakePiece(content::AreaOf(words.at(1), words.at(2))->area, shape, seed);
  }
};
