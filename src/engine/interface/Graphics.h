#pragma once
// Everything that is visible on a canvas, and the groups and masks around it.
#include "engine/interface/CanvasGroup.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/Images.h"
#include "engine/interface/Mask.h"
#include "engine/interface/TextLabel.h"
