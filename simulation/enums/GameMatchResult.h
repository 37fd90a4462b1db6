/*
 * Outcome of a match; Win, Draw and Lost count from 1.
 */
#pragma once

enum class GameMatchResult { NotFinished = -1, Win = 1, Draw, Lost };
