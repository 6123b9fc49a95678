// The dialogs that answer what scripts ask. Each writes the user's answer into the message.
#pragma once

#include "device/dialogs/shell_dialog.h"

struct ShellExecConfirm;
struct ShellFileSelectionBox;
struct ShellMountConfirm;
struct ShellPasswd;

void RunSignInDialog(const DialogPlace& place, ShellPasswd& question);
void RunCertificateDialog(const DialogPlace& place, ShellPasswd& question);
void RunConfirmDialog(const DialogPlace& place, ShellExecConfirm& question);
void RunMountConfirm(const DialogPlace& place, ShellMountConfirm& question);
void ShowFileDialog(const DialogPlace& place, ShellFileSelectionBox& question);
