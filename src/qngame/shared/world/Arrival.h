#pragma once

/// For a press that leads onto another map: the server may refuse it, so the window in front closes only once the player is there.
void closeOnArrival();
