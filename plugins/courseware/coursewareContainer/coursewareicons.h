#pragma once

#include <QString>

// Icons of courseware, as paths of SVG resources. Suffixes are compared exactly as written.

QString getWidgetTypeIconPath(int widgetType, const QString &fileName, const QString &fileId);
QString getFileSuffixIconPath(const QString &fileName);
bool isCodeFileSuffix(const QString &suffix); // for the client
