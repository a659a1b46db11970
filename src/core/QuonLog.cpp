/*
 * Starts the threshold at Always, which holds back Development, Beta and EditorOnly messages.
 */
#include "core/QuonLog.h"

engine::Static<QuonLog::Importance> QuonLog::priorityMode{QuonLog::Importance::Always};
