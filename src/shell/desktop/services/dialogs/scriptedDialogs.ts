/*
 * Shows the dialogs of macOS and Windows through constant scripts for osascript and PowerShell. A
 * request travels beside the script as JSON, and the script picks the dialog by its kind. A chosen
 * path is written to the output, and exit code 3 stands for a cancelled dialog, so that any other
 * failure lets runDialog report that no dialog is available.
 */
import { patterns } from './dialogOptions';
import type { DialogProgram, DialogRequest } from './dialogPrograms';

/** Tells a cancelled dialog from a script that failed. */
const CANCEL_CODE = 3;

/**
 * The argument after the script arrives as "text", and osascript prints what "run" returns, with a
 * line end that runDialog removes. A cancelled dialog throws the error with number -128, which
 * becomes the cancel code; other errors are thrown on and end the script with a different code.
 */
const MAC_SCRIPT = `
ObjC.import('stdlib');
function run([text]) {
  const request = JSON.parse(text);
  const app = Application.currentApplication();
  app.includeStandardAdditions = true;
  app.activate();
  const show = {
    save: () => app.chooseFileName({
      withPrompt: request.title, defaultName: request.name, defaultLocation: Path(request.directory),
    }).toString(),
    directory: () => app.chooseFolder({
      withPrompt: request.title, defaultLocation: Path(request.directory),
    }).toString(),
    question: () => {
      const buttons = ['Cancel', request.buttonLabel];
      app.displayDialog(request.text, { buttons, defaultButton: 1, cancelButton: 1, withIcon: 'caution' });
    },
    error: () => void app.displayAlert(request.title, { message: request.text, as: 'critical' }),
  };
  try {
    return show[request.kind]();
  } catch (error) {
    if (error.errorNumber === -128) $.exit(${CANCEL_CODE});
    throw error;
  }
}`;

/**
 * "Stop" ends the script at the first error; otherwise it could go on and exit with 0, which
 * counts as confirmed. The output is set to UTF-8 because runDialog decodes it so, and paths may
 * hold any letters. The question starts on its second button, Cancel.
 */
const WINDOWS_SCRIPT = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = [Text.Encoding]::UTF8
Add-Type -AssemblyName System.Windows.Forms
[Windows.Forms.Application]::EnableVisualStyles()
$request = $env:DIALOG_REQUEST | ConvertFrom-Json
$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }
switch ($request.kind) {
  'save' {
    $dialog = New-Object Windows.Forms.SaveFileDialog -Property @{
      Title = $request.title; InitialDirectory = $request.directory; FileName = $request.name; Filter = $request.filter
    }
    if ($dialog.ShowDialog($owner) -ne 'OK') { exit ${CANCEL_CODE} }
    [Console]::Out.Write($dialog.FileName)
  }
  'directory' {
    $dialog = New-Object Windows.Forms.FolderBrowserDialog -Property @{
      Description = $request.title; SelectedPath = $request.directory
    }
    if ($dialog.ShowDialog($owner) -ne 'OK') { exit ${CANCEL_CODE} }
    [Console]::Out.Write($dialog.SelectedPath)
  }
  'question' {
    $answer = [Windows.Forms.MessageBox]::Show($owner, $request.text, '', 'OKCancel', 'Warning', 'Button2')
    if ($answer -ne 'OK') { exit ${CANCEL_CODE} }
  }
  'error' { [void][Windows.Forms.MessageBox]::Show($owner, $request.text, $request.title, 'OK', 'Error') }
}`;

/** The dialogs of macOS. What they show comes as an argument, never as a part of the script. */
export function osascript(request: DialogRequest): DialogProgram {
  return {
    name: 'osascript',
    arguments: ['-l', 'JavaScript', '-e', MAC_SCRIPT, JSON.stringify(describe(request))],
    cancelCode: CANCEL_CODE,
  };
}

/** The dialogs of Windows. What they show comes through the environment, never as a part of the script. */
export function powerShell(request: DialogRequest): DialogProgram {
  // PowerShell expects an encoded command as base64 of UTF-16LE text. In this form the quotes and
  // line breaks of the script need no escaping.
  const script = Buffer.from(WINDOWS_SCRIPT, 'utf16le').toString('base64');
  // Windows Forms dialogs need a single-threaded apartment, hence "-STA".
  return {
    name: 'powershell.exe',
    arguments: ['-NoProfile', '-NonInteractive', '-STA', '-EncodedCommand', script],
    environment: { DIALOG_REQUEST: JSON.stringify(describe(request)) },
    cancelCode: CANCEL_CODE,
  };
}

function describe(request: DialogRequest): object {
  // Questions and errors have no filters and pass unchanged.
  if (!('filters' in request)) return request;
  // The form that SaveFileDialog takes, such as "JSON|*.json|CSV|*.csv". The macOS script does not
  // read it.
  const filter = request.filters.map(({ name, extensions }) => `${name}|${patterns(extensions).join(';')}`).join('|');
  return { ...request, filter };
}
