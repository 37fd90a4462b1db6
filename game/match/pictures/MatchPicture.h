#pragma once
// A moment of a match from above: who is where, what he aims at and how he does.

#include "simulation/model/Frame.h"
#include "tools/picture/Picture.h"

Picture matchPicture(Frame& f, double pixelsPerUnit = 12);
