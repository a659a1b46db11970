/*
 * Passes the address in android to Main on every platform.
 */
#include "game/data/DExternalLink.h"
#include "game/boot/Main.h"

void DExternalLink::LinkOut() const { Main::OpenExternalURL(URL()); }
