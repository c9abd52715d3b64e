/*
 * Registers the role module and hands a gained title to its window.
 */
#include "qngame/services/RoleController.h"

#include "core/view.h"

static const Module<RoleController> role{44};

RoleController::RoleController() = default;
void RoleController::showGetTitleView(TitleGained title) { open(Open::GetTitleView{std::move(title)}); }
