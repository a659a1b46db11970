#pragma once
#include "data/DData.h"

namespace Data_AudioTypes { class Music; class Ambient; }

// Music and ambience of an environment.
class DEnvironmentAudio : public DData {
 public:
  std::vector<Row<Data_AudioTypes::Music>> music;
  std::vector<Row<Data_AudioTypes::Ambient>> ambient;
};
