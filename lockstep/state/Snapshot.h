#pragma once
// A frame as bytes, for whoever joins a running match. One gzip stream of blocks, each behind its length (32 bits): the
// format's number (0), frame number, checksum (64 bits), players' entries, state, assets that the match has made.

#include <span>
#include <string>
#include <vector>

#include "lockstep/state/FrameBase.h"

std::vector<uint8_t> takeSnapshot(FrameBase& frame);

// Says what is wrong with the snapshot, or nothing. What the frame holds after a failure is of no use.
std::string restoreSnapshot(FrameBase& frame, std::span<const uint8_t> snapshot);
