#pragma once

namespace KovraEngine::Gameplay {

// Additional rules of a game mode: a component of the race controller or of its children.
struct IGameplayLogic {
  virtual ~IGameplayLogic() = default;
  virtual void Initialize() = 0;   // when the race is set up
  virtual void Shutdown() = 0;     // when the race restarts or the race controller shuts down
  virtual void UpdateLogic() = 0;  // each frame while the race runs
};

// Implemented by rules that spawn their own opponents.
struct IGameplayOpponentSpawner {
  virtual ~IGameplayOpponentSpawner() = default;
  virtual void SpawnOpponents() = 0;
};

}  // namespace KovraEngine::Gameplay
