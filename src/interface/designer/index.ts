export { DesignerErrorBoundary } from './DesignerErrorBoundary';
export { InferTableModelModal } from './infer/InferTableModelModal';
