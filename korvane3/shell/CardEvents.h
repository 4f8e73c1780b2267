// Window events that the card in view carries out itself. It gets their codes.
#pragma once

#include <kit/KvEventHandler.h>

void tellCard (Event::Id);
