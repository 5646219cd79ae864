/*
 * Holds the one HomeworkManager, made when instance() is first called.
 */
#include "homeworkmanager.h"

HomeworkManager *HomeworkManager::instance()
{
    static HomeworkManager manager;
    return &manager;
}
