#pragma once

class QWidget;

void ShowAboutBox(QWidget& parent);
