#pragma once
#include "localserver/testclient.h"
